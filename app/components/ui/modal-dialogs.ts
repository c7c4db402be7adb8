/** Finds the open dialogs: the content of each is a direct child of the body that carries this mark. */
export const MODAL_DIALOG_SELECTOR = 'body > [data-modal-dialog]'
