/*
 * Shows the persona as a section that unfolds, with its word count in the title and the editor
 * inside. The texts and the functions that change them come from the profile; the panel itself
 * keeps only whether it is open and which beginning the editor is at. The template is built from
 * the form and handed down, and the editor reports back through editPersona and suggestPersona.
 */
import { useEffect, useRef, useState } from 'react'
import { useAnalytics } from '../../../../analytics/use-analytics'
import { deferred } from '../../../../components/deferred'
import { glide } from '../../../../components/stillness'
import { Accordion } from '../../../../components/ui/accordion'
import { Button } from '../../../../components/ui/button'
import { SkeletonText } from '../../../../components/ui/skeleton'
import type { Profile } from '../use-profile'
import { buildPersonaTemplate, countWords, PERSONA_WORD_LIMIT } from './persona-text'

/**
 * The dynamic import keeps the editor and its libraries out of the script that shows this panel. A
 * static import of persona-editor here would undo that.
 */
const PersonaEditorInline = deferred(async () => (await import('./persona-editor')).PersonaEditorInline)

/** The panel has unfolded after this time, and can be scrolled into view. */
const SCROLL_AFTER_MS = 280

export function PersonaPanel({ profile, isOverLimit }: { profile: Profile; isOverLimit: boolean }) {
  const { form, email, savedPersona, persona, writtenPersona, isPersonaEarlier, query } = profile
  const { editPersona, suggestPersona } = profile
  const { capture } = useAnalytics()
  const panel = useRef<HTMLElement>(null)
  const [isOpen, setOpen] = useState(false)
  /** Another number for each text that the editor begins with anew. */
  const [beginning, setBeginning] = useState(0)
  // Built from the form rather than from the saved account, so answers that aren't saved yet
  // already show in it.
  const template = buildPersonaTemplate({
    name: form.name,
    email,
    designation: form.designation,
    company: form.company,
    socialLinks: form.links.map(({ url }) => url),
  })

  // Closing the panel or leaving the page within the 280 ms clears the timer, so nothing scrolls
  // afterwards.
  useEffect(() => {
    if (!isOpen) return
    const scroll = () => panel.current?.scrollIntoView({ behavior: glide(), block: 'start' })
    const timer = setTimeout(scroll, SCROLL_AFTER_MS)
    return () => clearTimeout(timer)
  }, [isOpen])

  // The accordion gives '' when it folds, which arrives here as false. Only an opening is counted
  // as an event.
  function toggle(opens: boolean): void {
    setOpen(opens)
    if (!opens) return
    capture('button_clicked', {
      button_id: 'open_persona_editor',
      feature: 'account',
      screen: 'settings',
      surface: 'settings',
      control_type: 'button',
      action_type: 'open_modal',
      has_existing_persona: savedPersona.trim() !== '',
    })
  }

  // The editor reads its first text at mount only, so dropping the written persona wouldn't change
  // what it shows. The new key, say 1 after 0, mounts it again.
  function startOver(): void {
    editPersona(null)
    setBeginning(beginning + 1)
  }

  // A persona that was emptied ('') counts as 0 words, since ?? passes over null only. A blank
  // saved one gives way to the template, hence the || there.
  const words = countWords(persona ?? (savedPersona.trim() || template))
  return (
    // The editor is a large script: it is loaded as soon as somebody comes near.
    <section
      ref={panel}
      aria-label="Your persona"
      onPointerEnter={() => void PersonaEditorInline.load()}
      onFocus={() => void PersonaEditorInline.load()}
      className="scroll-mt-4"
    >
      {isPersonaEarlier && (
        <p role="status" className="mb-3 flex items-center justify-between gap-3 text-ink-soft">
          You haven't saved your changes to your persona yet.
          <Button look="secondary" size="small" onClick={startOver}>
            {savedPersona.trim() ? 'Show what is saved' : 'Start over'}
          </Button>
        </p>
      )}
      <Accordion
        disabled={!query.data}
        onChange={(value) => toggle(value !== '')}
        items={[
          {
            value: 'persona',
            title: (
              <span className="flex justify-between">
                Your persona
                {query.data && (
                  <span
                    className={`font-normal tabular-nums ${isOverLimit ? 'text-danger' : 'text-ink-soft'}`}
                  >
                    {words} / {PERSONA_WORD_LIMIT} words
                  </span>
                )}
              </span>
            ),
            content: (
              <PersonaEditorInline
                key={beginning}
                savedPersona={savedPersona}
                writtenPersona={writtenPersona}
                template={template}
                onChange={editPersona}
                onSuggest={suggestPersona}
                meanwhile={<SkeletonText lines={6} />}
              />
            ),
          },
        ]}
      />
    </section>
  )
}
