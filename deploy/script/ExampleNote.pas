program ExampleNote;

//范例：把看到的行情写进备注，不下单。
//在“程序化交易”中打开管理窗口，可以在“备注”一列看到结果。

procedure Setup;
begin
  Script_record.sCode := 'GP01';
  Script_record.sNote := '范例：记录最新价，不下单';
end;

begin
  if Script_record.NeedSetup then
    Setup
  else
    with Script_HQ do
      Script_record.sNote := TradeCode + ' 最新价 ' + FloatToStr(Last_Price) + '，买一 ' +
        FloatToStr(Buy_Price) + '，卖一 ' + FloatToStr(Sell_Price) + '，成交量 ' + IntToStr(Accept_Vol);
end.
