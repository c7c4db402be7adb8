/*
 * Lets the user describe a problem, choose the device it happened on and send both as a report.
 * The form's values live in useWritten, and every field writes its own part back. Submitting
 * checks for blockers, sends the report, records it and then swaps the form for a thank-you view.
 * The chosen device survives a successful report, while the other fields start empty again.
 */
import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { toUserMessage } from '../../api/errors'
import { PageTitle } from '../../components/page-title'
import { TabPage } from '../../components/tab-page'
import { TextArea, TextField } from '../../components/ui/field'
import { RadioCards } from '../../components/ui/radio-cards'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { useWritten } from '../../storage'
import { buildOtherDeviceMetadata, formatDeviceSummary, type OtherDevice } from './device'
import { getReportIssueBlockers, ISSUE_TYPES, type IssueType } from './issue-report'
import { useCreateReportIssue } from './send'
import { Choice, Optional, SupportForm, Thanks } from './support-form'
import { useThisDevice } from './use-this-device'

/**
 * Embedded leaves out the tab page and the title, for a place that has its own frame. The form is
 * the same either way.
 */
export function ReportIssuePage({ embedded = false }: { embedded?: boolean }) {
  if (embedded) return <ReportIssue />
  return (
    <TabPage contentClassName="flex flex-col">
      <PageTitle>Report an issue</PageTitle>
      <div className="mt-6 flex w-full max-w-[720px] flex-1 flex-col">
        <ReportIssue />
      </div>
    </TabPage>
  )
}

const DEVICES = [
  { value: 'this_device', title: 'This device', hint: 'Auto-fill specs from this computer' },
  { value: 'other_device', title: 'Another device', hint: 'Enter details manually' },
] as const
type DeviceSource = (typeof DEVICES)[number]['value']

/**
 * Empty strings rather than undefined, so that the text fields are controlled from the first
 * render and trim() can be called on every value.
 */
const NO_DEVICE: OtherDevice = { label: '', os: '', model: '', arch: '', resolution: '' }
/**
 * The casts widen null and the literal to their full types; otherwise useState would infer a form
 * that could never hold a chosen issue type or the other device.
 */
const EMPTY = {
  issueType: null as IssueType | null,
  description: '',
  context: '',
  source: 'this_device' as DeviceSource,
  otherDevice: NO_DEVICE,
}
/**
 * The names are keys of OtherDevice, so one handler can read and write all five fields. The
 * starred two are those that getReportIssueBlockers() insists on.
 */
const OTHER_DEVICE_FIELDS = [
  { name: 'label', label: 'Device name or model *', placeholder: 'e.g. MacBook Pro 14, Windows laptop' },
  { name: 'os', label: 'Operating system *', placeholder: 'e.g. macOS 15, Windows 11' },
  { name: 'model', label: <Optional>Model</Optional>, placeholder: 'e.g. M4 Pro' },
  { name: 'arch', label: <Optional>Architecture</Optional>, placeholder: 'e.g. arm64, x64' },
  { name: 'resolution', label: <Optional>Screen resolution</Optional>, placeholder: 'e.g. 1920x1080' },
] as const

function ReportIssue() {
  const { capture } = useAnalytics()
  const { send, isSending } = useCreateReportIssue()
  const thisDevice = useThisDevice({ withHardware: true })
  // The values of an unwritten form. They are state and not just EMPTY because they change after a
  // report has been sent.
  const [empty, setEmpty] = useState(EMPTY)
  const { form, write, isUnsaved, forget } = useWritten('report', empty)
  const { issueType, description, context, source, otherDevice } = form
  const [isSent, setSent] = useState(false)
  const isOther = source === 'other_device'

  // Sits in the inner component, so the view is recorded for the embedded form as well as for the
  // full page.
  useEffect(() => {
    capture('screen_viewed', {
      screen: 'report_issue',
      screen_type: 'page',
      surface: 'main_window',
      has_transcription_uid: false,
    })
  }, [capture])

  async function submit(): Promise<void> {
    // Takes just the first message, so the user is told one thing at a time. Another device counts
    // only while it is selected: details left half filled before switching back to this device
    // don't block the report.
    const [blocker] = getReportIssueBlockers({
      issueType,
      description,
      otherDevice: isOther ? otherDevice : null,
    })
    // A missing type already yields a blocker. Testing issueType again narrows it for TypeScript,
    // so that send() below gets a value that can't be null.
    if (blocker || !issueType) return showErrorToast(blocker ?? 'Add a bit more detail before sending.')
    try {
      // The description is trimmed just as it was for the length check, and a blank context is
      // sent as undefined rather than as an empty string.
      await send({
        issueType,
        description: description.trim(),
        customField: context.trim() || undefined,
        metadata: isOther ? buildOtherDeviceMetadata(otherDevice) : thisDevice,
      })
    } catch (error) {
      // Returns before anything is cleared, so the user's text is still there for another try.
      return showErrorToast(toUserMessage(error, "Couldn't submit your report. Please try again."))
    }
    // Reached after a successful send, so failed attempts aren't counted. The event carries the
    // type and the device source, not the user's words.
    capture('feedback_submitted', {
      feedback_type: 'issue_report',
      feature: 'feedback',
      surface: 'main_window',
      issue_type: issueType,
      device_source: source,
    })
    // Drops what was written for the report that has just gone out, so that it doesn't come back
    // in the next one.
    forget()
    // The next report may be about the same device.
    setEmpty({ ...EMPTY, source, otherDevice })
    // Replaces the form with the thank-you view. This component stays mounted meanwhile, which is
    // how the device kept in empty is still there when the user chooses to report another issue.
    setSent(true)
    showSuccessToast('Report sent. Thank you.')
  }

  // Must come after all the hooks above, since React needs the same hooks to run on every render.
  if (isSent) {
    return (
      <Thanks
        icon={Check}
        heading="Thanks, we got your report"
        text="We received your report and will look into it."
        again="Report another issue"
        onAgain={() => setSent(false)}
      />
    )
  }
  return (
    <SupportForm
      intro="Tell us what went wrong. Include steps to reproduce, what you expected, and what happened instead."
      isUnsaved={isUnsaved}
      isSending={isSending}
      onSubmit={() => void submit()}
    >
      <div className="grid grid-cols-2 items-start gap-3">
        <Choice<IssueType>
          label="Issue type *"
          placeholder="Select an issue type"
          value={issueType}
          items={ISSUE_TYPES}
          hint={ISSUE_TYPES.find(({ value }) => value === issueType)?.description}
          onChange={(issueType) => write({ issueType })}
        />
        <TextField
          label={<Optional>Extra context</Optional>}
          placeholder="Short summary of the problem"
          maxLength={200}
          value={context}
          onChange={(event) => write({ context: event.target.value })}
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <p className="font-medium text-ink-strong">Device *</p>
        <RadioCards<DeviceSource>
          label="Device *"
          value={source}
          options={DEVICES}
          onChange={(source) => write({ source })}
          className="grid grid-cols-2 gap-2"
        />
        {isOther ? (
          <div className="mt-2 grid grid-cols-2 gap-x-3 gap-y-4">
            {OTHER_DEVICE_FIELDS.map(({ name, ...field }) => (
              <TextField
                key={name}
                {...field}
                maxLength={100}
                value={otherDevice[name]}
                onChange={(event) => write({ otherDevice: { ...otherDevice, [name]: event.target.value } })}
              />
            ))}
          </div>
        ) : (
          <p className="rounded-control bg-paper px-3 py-2 text-caption text-ink-soft select-text">
            {formatDeviceSummary(thisDevice)}
          </p>
        )}
      </div>
      <TextArea
        label="Describe the issue *"
        placeholder="What were you trying to do, what did you expect, and what happened instead?"
        rows={6}
        maxLength={5000}
        value={description}
        onChange={(event) => write({ description: event.target.value })}
      />
    </SupportForm>
  )
}
