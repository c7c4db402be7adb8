import type { ActionToastOptions, ToastOptions } from './toaster'

/** The toaster's script is loaded with the first toast. */
const loadToaster = () => import('./toaster')

export const showSuccessToast = (message: string, options?: ToastOptions): void =>
  void loadToaster().then((toaster) => toaster.showSuccessToast(message, options))

export const showInfoToast = (message: string, options?: ToastOptions): void =>
  void loadToaster().then((toaster) => toaster.showInfoToast(message, options))

export const showErrorToast = (message: string, options?: ToastOptions): void =>
  void loadToaster().then((toaster) => toaster.showErrorToast(message, options))

export const showActionToast = (message: string, options: ActionToastOptions): void =>
  void loadToaster().then((toaster) => toaster.showActionToast(message, options))
