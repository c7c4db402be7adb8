// Names among Chinese words. No dictionary knows them, so that they come apart into single signs.

const SURNAMES = new Set([
  ...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗郑梁谢宋唐许韩邓冯曹彭曾肖萧田董潘袁蔡蒋余于杜叶程魏苏吕丁任卢姚沈钟姜崔谭陆范汪廖石金韦贾夏付傅方邹熊白孟秦邱侯江尹薛阎段雷龙黎史陶贺毛郝顾龚邵万覃武钱戴严莫孔向常汤康易乔赖文章柳岳齐梅庄辛管祝左涂谷祁舒耿牟卜詹凌牛鲍倪宁温俞翟安申关纪欧裴路景费焦聂甘包葛尤游项成盛喻霍翁',
  ...'張劉陳楊黃趙吳孫馬羅鄭謝許韓鄧馮蕭葉蘇呂盧鍾譚陸賈鄒閻龍賀顧龔萬錢嚴湯賴莊齊寧關紀歐費聶項',
  ...['欧阳', '歐陽', '司马', '司馬', '诸葛', '諸葛', '上官', '司徒', '慕容', '皇甫', '令狐'],
])

/** Words of one sign that stand beside a name, and are hardly ever part of one. */
const NO_GIVEN_NAME = new Set(
  '的了是在和跟与與说說去来來到给給把被有没沒不也就都还還要会會能想发發打问問找看做写寫吃喝买買卖賣讲講叫请請让讓对對从從向或等吗嗎呢吧啊已很太最先再又才只走送拿带帶住坐开開回将將过過着著得地个個这這你我他她它们們',
)

const MOST_GIVEN_NAMES = 2

/** How many of the words from this one on are a name; 1 for a word of any other kind. */
export function wordsOfName(words: string[], from: number): number {
  if (!SURNAMES.has(words[from]!)) return 1
  let end = from + 1
  while (
    end - from <= MOST_GIVEN_NAMES &&
    /^\p{Script=Han}$/u.test(words[end] ?? '') &&
    !NO_GIVEN_NAME.has(words[end]!)
  )
    end++
  return end - from
}
