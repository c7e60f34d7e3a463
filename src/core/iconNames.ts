// Made by scripts/icons.mjs from scripts/icons.txt.

/** The names of the icon font's glyphs; the class of a glyph is "icon" and its name. */
export const iconNames: readonly string[] = `
dongtaiyanzhengma approver tupian1 shouquangongdan bukashenqing lishijilu tianjiatupian xiugai bukashijian
yuanyin yitongyi bancixuanze chaoshituichu jiechusuodingyonghu xiayiji 24gf-telephoneKeypad2 daiban-normal
daiban-selected fujinkehu gengduogongneng saoyisao3 shezhi2 xiaoxi1 yidong chexiao fuyi1 jujue1 aite biaoqian1
biaoqing1 lianjie1 tupian xiaoxi bianji2 shanchu4 fenxiang1 gengduo2 pinglun2 wancheng1 jiazai daohang1
erjixiala shangyipian xiayipian chakantiezifenxiang shangding wancheng xuanzhong1 tianjai jiaobiao
gongnengshezhi mianbanqiehuan1 saoyisao2 mianbanshezhi daohang gongnengguanbi wode-normal wode-selected
xiaoxi-normal shouye-selected yingyong-normal shouye-normal xiaoxi-selected yingyong-selected guanlianyewu
guanliankehu yujijine qingjiashichang chuchaididian xiayishenpiren liebiaosousuo liebiaopaixu liebiaoshaixuan
genjinjindu1 duihao mianbanqiehuan genjinjindu weizhi1 chehui bianji1 daiban jujue tijiao shanchu3 fuyi
gengduo1 dianzan dashang1 pinglun1 sanjiao1 toupiaoyixuanze piyue shanchu2 jinbi tianjiaxuanxiang
toupiaoleixing toupiaoren toupiaoshijian toupiaoyinsi a- biaoqian biaoqing bitian gengduo guanbi lianjie
paizhao piyueren riqishaixuan shanchu1 sousuo weizhi wenjianjia xuanzhong yuyin tanchuangcha fuzhilianjie
zhifuchenggong huodong dengdaifukuan renyuan tanchuangguanbi zhifubaozhifu weixinzhifu bangonglou a-Fill2
jindu shezhimianban tianjia xiala zhuanfa huodongbiao fenxiangdaoweixin baocundaoxiangce gonggaoguanli
fujinderen xiaolian saoyisao1 open-eyes dashang close_eyes_line_b diannao password-sec moshiqiehuan
huiseshouqi1 huisezhankai1 huangseshouqi1 chengsezhankai1 youbian xuanze hengping huiseshouqi zuobian
tongxunlu piliangtianjia qiandaochenggong baocun renwu youjian qingjia baifang dianhua yuebao fenxiang wenda
zaixianjiaoliu zhoubao ribao jiaban toupiao chuchai gonggao hetong bianji putong shanchu feiyong pinglun
baojia gongxiang gonghai fenpei quanxian saoyisao bianzu31 bianzu28 bianzu29 bianzu30 zu1532 zu1531 zu1517
zu1516 zu1358 zu1350 zu1515 zu1514 zu1505 zu1506 zu1513 zu1508 zu1507 zu1509 zu1511 tuoyuan86 zu1492 zu1490
zu1491 zu1488 zu1489 zu1469 zu1473 zu1474 zu1470 zu1471 zu1472 zu1373 zu1377 zu1383 zu1394 zu1362 zu1335
zu1331 _file_upload _file_add file zu1284 liebiao2 xinzeng shaixuan paixu liebiao code mima qiehuan yonghu
exchange lc_you address gscx phone zu470 zu1291 zu483 zu482 zu476 tianjiafj tianjiatp zu652 zu414 zu654 zu418
zu410 zu657 zu1311 zu656 zu1310 zu1309 zu655 zu408 shuxingzujian qiehuanxitong -kaiyan -biyan dateTime shezhi1
zu1281 bianzu3beifen2 bianzu8 bianzu2 bianzu5 bianzu6 bianzubeifen bianzu bianzu1 e__xs -shanchu2 -tianjia2
Compete Chance Attendance AccountPool Account Contact Document e__fkjh e__cgdd e__szjl e__ckjl e__lrb e__kcpd
e__gys e__yhzh e__zcdj BusinessUnit e__zjpd e__zjtb Activity Fresh Invoice Product SalesOrder Privy Quote
ReturnMoneyRecord Approval default more -jia2 shezhi -jia -queshengye -wx -erweima -gouxuan -shixiao -zhifu
-jiazai -xiangji2 -shanchu -xia -guanbi -daiban -sousuo -jujue -gengduo -chehui -xiaoxi -tongyi -jinqian
-dianzan -gongsi -jieduan -dizhi -yuyin -biaoqing -lianjie -xiangji -at A001 A002 A003 A004 A005 A006 A007
A008 A009 A010 A011 A012 A013 A014 A015 A016 A017 A018 A019 A020 A021 A022 A023 A024 A025 A026 A027 A028 A029
A030 A031 A032 A033 A034 A035 A036 A037 A038 A039 A040 A041 A042 A043 A044 A045 A046 A047 A048 A049 A050 A051
A052 A053 A054 A055 A056 A057 A058 A059 A060 A061 A062 A063 A064 A065 A066 A067 A068 A069 A070 A071 A072 A073
A074 A075 A076 A077 A078 A079 A080 A081 A082 A083 A084 A085 A086 A087 A088 A089 A090 A091 A092 A093 A094 A095
A096 A097 A098 A099 E000 E01D E033 E038 E03E E046 E05F E065 E0AF E0B1 E0B2 E0BF E0C3 E0C8 E0CD E0DE E0E0 E150
E169 E193 E195 E1BD E1DB E227 E24D E251 E260 E2BD E310 E31A E32A E332 E3A1 E3A5 E3EA E52F E531 E53E E541 E542
E545 E547 E548 E558 E55C E561 E614 E615 E616 E61D E625 E7EF E7F1 E801 E80C E80D E838 E841 E850 E851 E85D E864
E865 E869 E86A E86D E871 E878 E87A E87B E87C E87D E886 E88A E893 E894 E897 E8A0 E8A1 E8A2 E8B0 E8B1 E8F4 E8F7
E8F9 E916 E918 ED83
`.trim().split(/\s+/)
