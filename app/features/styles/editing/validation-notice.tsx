import { Banner } from '../../../components/ui/banner'

/** The backend has taken the prompt for something other than a style; `message` is its own reason. */
export const StylePromptValidationNotice = ({ message }: { message: string }) => (
  <Banner look="error">
    <p className="font-medium text-danger">
      This field is for writing styles (like 'polite'), not for what the AI should write
    </p>
    <p className="mt-0.5 text-ink-soft">{message}</p>
  </Banner>
)
