/** What its user calls this kind of computer. */
export const THIS_COMPUTER = navigator.platform.includes('Mac') ? 'Mac' : 'computer'
