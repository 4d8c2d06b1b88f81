#!/usr/bin/env python3
"""Writes CodePairs.inc, the correspondence of BIG5 and GBK codes that CodePairs.cpp compiles in.

Run by hand, and only when a pair has to change: make_code_pairs.py > CodePairs.inc
Needs uconv (ICU 72), whose transform from traditional to simplified characters decides most pairs. The lists below hold
where the programs' tables depart from it.
"""

import subprocess
import sys

# Dashes, dots and lines take a look-alike.
SYMBOLS = {0xA145: 0xA3AE, 0xA156: 0xA981, 0xA158: 0xA3AD, 0xA15A: 0xA3DF, 0xA1C2: 0xA1A5, 0xA1C5: 0xA3DF}

# Traditional character, then the one that it becomes.
OTHERS = (
    "么幺伕夫糸纟沈沉迆迤阬坑玨珏矽硅枴拐炤照牴抵耑端郃合玆兹珮佩祐佑衹只訏吁迺乃偺咱啣衔啗啖彫雕梱捆"
    "琍璃硃朱脩修訢欣逕径傚效揹背湣愍琯管甦苏菴庵勦剿勣绩煆煅煖暖痺痹覜眺鉋刨榦干槃盘瘉愈碟盘遝沓鄘墉"
    "閤合儅当潟舄犛牦磐盘箠棰蔆菱頫俯彊强簑蓑篛箬嶽岳濛蒙篠筱糢模繈襁縯演谿溪櫂棹瀋渖璿璇繙翻薰熏霤溜"
    "鞦秋颺扬矇蒙譆嘻麴曲儸罗囌苏籥钥鑤刨鑪炉韆千爿丬扡扦艸艹佘畲攷考阯址坰垧巹卺柺拐哢咔旂旗毧绒郤郄"
    "婬淫崠岽淩凌釬焊厤历噅咴喒咱喦岩堿碱媮偷崳嵛棬桊渢沨甯宁絏绁羢绒觝抵鈅钥溳涢溮浉煇辉耡锄葠参裌夹"
    "鉆钻塼砖廎庼廕荫慴慑漊溇劄札銕铁噁恶墝硗敺驱槼规澂澄翬翚膕腘蓴莼蓧莜嶨峃憖慭璡琎縚绦螘蚁賮赆鋻鉴"
    "駮驳嬭奶濔沵濜浕礄硚鍼针骾鲠鬁疬毉医璵玙繖伞臒癯襆幞蹠跖嬾懒甖罂穨颓罋瓮翽翙艣橹鏇旋鏚戚闚窥韝鞴"
    "騣鬃鯗鲞蘀萚譭毁鶤鹍鶿鹚儹攒懽欢纇颣罏垆讅审攩挡欑攒襴襕讌燕讋詟醼燕鷰燕鷴鹇屭屃靆叇靉叆齇齄钂镋"
    "钁镢灩滟"
)

# Characters that keep their form.
KEPT = (
    "吶阪姊拋剎俱僇弒睪跤箝骯撢瞇瞭藉鎗藷纔奼皁阨枒俔俬咷凈挩痀梲罣荳喨搨搵摀搥搧痾靷榖熅箎槤禡翫誾遯"
    "瘲窵篔踰懃瞶簆薀闇鞝餬懮薴蹧霢礡櫱轝酇囓囍灠鷽虆麤"
)

# BIG5 codes that a GBK code becomes although a lower one becomes the same GBK code.
PREFERRED = (
    "C550 A8C3 B1C4 C2CE C04A A651 BADD A8E0 C2BD BD64 AA78 C2D7 BA62 BA63 B1BE BADE ABE1 B9BA C361 B458 "
    "C2CB C1A4 B3C7 F558 BEFA BCFE C3AE ED4B AFB5 EFBF BCB3 B9B2 B259 B279 C5CE C0E3 ABCD BDBE C4AC BBC4 "
    "C5A5 C1FD A6C3 C5D6 C4D0 BBCE B6A2 ABF2 C2C8 B7CF B4E9 C440 BC78 C3D2 "
)


def trails():
    return [*range(0x40, 0x7F), *range(0xA1, 0xFF)]


def codes(first, last):
    return [lead << 8 | trail for lead in range(first >> 8, (last >> 8) + 1) for trail in trails()
            if first <= lead << 8 | trail <= last]


def big5(code):
    return code.to_bytes(2, "big").decode("cp950")


def gbk(character):
    try:
        data = character.encode("cp936")
    except UnicodeEncodeError:
        return None
    return int.from_bytes(data, "big") if len(data) == 2 else None


def simplify(characters):
    answer = subprocess.run(["uconv", "-f", "UTF-8", "-t", "UTF-8", "-x", "Hant-Hans"],
                            input="\n".join(characters), capture_output=True, text=True, check=True)
    return answer.stdout.split("\n")


def main():
    pairs = {}
    for code in codes(0xA140, 0xA3BF):
        pairs[code] = SYMBOLS.get(code) or gbk(big5(code))
    hanzi = codes(0xA440, 0xC67E) + codes(0xC940, 0xF9D5)
    characters = [big5(code) for code in hanzi]
    others = dict(zip(OTHERS[::2], OTHERS[1::2]))
    for code, old, new in zip(hanzi, characters, simplify(characters)):
        if old in others:
            new = others[old]
        elif old in KEPT or len(new) != 1 or gbk(new) is None:
            new = old
        pairs[code] = gbk(new)
    for code in codes(0xF9D6, 0xF9DC):
        pairs[code] = 0x3F3F
    assert len(pairs) == 13468 and None not in pairs.values()

    preferred = {int(code, 16) for code in PREFERRED.split()}
    assert preferred <= pairs.keys()
    back = sorted((value, key not in preferred, key) for key, value in pairs.items())

    def write(name, rows):
        print(f"#ifdef {name}")
        for at in range(0, len(rows), 7):
            print(" ".join("{0x%04X,0x%04X}," % row for row in rows[at:at + 7]))
        print("#endif")

    print("// Made by make_code_pairs.py.")
    write("BIG5_TO_GBK", sorted(pairs.items()))
    write("GBK_TO_BIG5", [(value, key) for value, _, key in back])


if __name__ == "__main__":
    sys.exit(main())
