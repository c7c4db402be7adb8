/** Words that everybody uses: no name or term that somebody wants to teach begins or ends with one. */
const COMMON_WORDS = new Set(
  `a an the and or but if then than so of to in on at by for with from into onto about as is are was were be been
  being am do does did done have has had will would can could should shall may might must not no yes i me my mine you
  your yours he him his she her hers it its we us our ours they them their theirs this that these those there here
  where when what which who whom whose why how all any some many much more most few less very just only also too now
  up down out over under again once ok okay hi hello hey thanks thank please good great fine well new old one two
  three get got go going went come came make made take took see saw know knew think thought want need like say said
  tell told let put use used work way time day thing things sure right yeah yep nope um uh oh ah wait still back next
  last first every each other another same own off both either neither because while until before after since though
  although within without through between among against during above below around near far`.split(/\s+/),
)

export const isCommonWord = (word: string): boolean => COMMON_WORDS.has(word.toLowerCase())
