program ExampleTrade;

//范例：最新价高于均价时，按卖一价买入开仓。
//每运行一次最多下一张单；总共下几张单由“希望运行次数”限制。

const
  Lots = 1; //每张单的手数

procedure Setup;
begin
  Script_record.sCode := 'GP01';
  Script_record.sNote := '范例：最新价高于均价时买入开仓1手';
end;

begin
  if Script_record.NeedSetup then
    Setup
  else
    with Script_HQ do
      //没有卖价时不下单
      if (Last_Price > Account_Price) and (Sell_Price > 0) then
        SafeScriptTrade(Script_record, TradeCode, Lots, Sell_Price, 0, '1', '1', '0');
end.
