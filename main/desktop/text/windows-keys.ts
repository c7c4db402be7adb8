const load = 'Add-Type -AssemblyName System.Windows.Forms'
const send = (keys: string) => `[System.Windows.Forms.SendKeys]::SendWait('${keys}')`

/** PowerShell lines that press keys in the program in front. */
export const SEND_KEYS_SCRIPT = {
  copy: `${load}; ${send('^c')}`,
  paste: `${load}; ${send('^v')}`,
  undoAndPaste: `${load}; ${send('^z')}; Start-Sleep -Milliseconds 80; ${send('^v')}`,
}
