/** What people call the computer in front of them. */
export const THIS_COMPUTER = navigator.platform.includes('Mac') ? 'Mac' : 'computer'
