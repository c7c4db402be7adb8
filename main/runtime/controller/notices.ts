import {
  INTERNET_CONNECTION_REQUIRED_FOOTER,
  INTERNET_CONNECTION_REQUIRED_TOAST,
  OFFLINE_RECOVERY_FOOTER,
  OFFLINE_RECOVERY_TOAST,
} from '../texts/texts'
import type { WidgetPresenter } from '../widget/presenter'

/** The take, or its recording, can be found in History. */
export const showSavedToHistory = (presenter: WidgetPresenter, footerText = OFFLINE_RECOVERY_FOOTER): void =>
  presenter.showDialog(OFFLINE_RECOVERY_TOAST, {
    footerText,
    actionLabel: 'Open History',
    actionSection: 'history',
    dismissAfterMs: 5000,
  })

export const showInternetRequired = (presenter: WidgetPresenter): void =>
  presenter.showDialog(INTERNET_CONNECTION_REQUIRED_TOAST, {
    footerText: INTERNET_CONNECTION_REQUIRED_FOOTER,
    dismissAfterMs: 3000,
  })
