/*
 * Shows the profile's answers as blanks in a running sentence, and the social links as badges at
 * its end. The values come from the form in the profile, and each change goes back through edit as
 * an object with just the fields concerned, so no answer is kept here. While the account is
 * loading the sentence is already there, with placeholders; if there is neither data nor a load
 * under way, a note offers another try. Adding and removing links is also reported to analytics.
 */
import { Plus } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { FailedNote } from '../../../components/loaded'
import { TextField } from '../../../components/ui/field'
import { Popover } from '../../../components/ui/popover'
import { AgeDial } from '../../../profile/age-dial'
import { RoleAnswer, SourceAnswer, SpecificSourceAnswer, TextAnswer } from '../../../profile/answers'
import { Blank } from '../../../profile/blank'
import { specificSourcesOf } from '../../../profile/referral'
import { AddSocialLinkPopover } from './links/add-social-link-popover'
import { SocialLinkBadge } from './links/social-link-badge'
import { PLATFORM_ORDER, type SocialPlatform } from './links/social-links'
import type { Profile } from './use-profile'

/** Shows the profile as one sentence about somebody, with a blank for each answer. */
export function ProfileCard({ profile }: { profile: Profile }) {
  const { form, email, query, edit } = profile
  // Tells an answer that hasn't arrived yet from one that is really empty, since both are '' in
  // the form.
  const placeholder = (text: string) => (query.isLoading ? 'Loading…' : text)

  // Data that is already there keeps the sentence on screen even if a later fetch fails; the note
  // appears only when there is nothing to show. The email can be read but not edited, and tabIndex
  // -1 takes it out of the tab order. The part "more specifically" appears only for a channel that
  // has specific sources to choose from.
  return (
    <section aria-labelledby="about-you" className="rounded-card border border-line bg-card p-4">
      <h2 id="about-you" className="text-lead font-semibold text-ink-strong">
        Tell us about yourself
      </h2>
      <p className="mt-1 text-caption text-ink-soft">
        This helps Wembrix recommend the best styles and templates that fit your role and online presence.
      </p>
      {query.data || query.isLoading ? (
        <div className="mt-5 flex flex-wrap items-center gap-x-2.5 gap-y-3">
          <Part label="I'm">
            <TextAnswer
              label="Your full name"
              placeholder={placeholder('Your full name')}
              value={form.name}
              disabled={query.isLoading}
              onChange={(name) => edit({ name })}
            />
          </Part>
          <Part label="My email is">
            <Blank text={email || 'Loading…'}>
              <TextField
                aria-label="Your email"
                value={email}
                placeholder="Loading…"
                readOnly
                tabIndex={-1}
                className="bg-paper text-ink-soft"
              />
            </Blank>
          </Part>
          <Part label="My age is">
            <AgeDial value={form.age} disabled={query.isLoading} onChange={(age) => edit({ age })} />
          </Part>
          <Part label="I work at">
            <TextAnswer
              label="Company name"
              placeholder={placeholder('Company name')}
              value={form.company}
              disabled={query.isLoading}
              onChange={(company) => edit({ company })}
            />
          </Part>
          <Part label="as a">
            <RoleAnswer answers={form} onChange={edit} />
          </Part>
          <Part label="I discovered Wembrix through">
            <SourceAnswer answers={form} onChange={edit} />
          </Part>
          {specificSourcesOf(form.referralChannel).length > 0 && (
            <Part label="more specifically">
              <SpecificSourceAnswer answers={form} onChange={edit} />
            </Part>
          )}
          <Links profile={profile} />
        </div>
      ) : (
        <FailedNote onRetry={() => void query.refetch()} isRetrying={query.isFetching}>
          Your details couldn't be loaded. They are safe: check your connection and try again.
        </FailedNote>
      )}
    </section>
  )
}

/** Keeps some words and the blank after them on one line. */
const Part = ({ label, children }: { label: string; children: ReactNode }) => (
  <span className="flex max-w-full items-center gap-2.5">
    <span className="shrink-0">{label}</span>
    {children}
  </span>
)

/**
 * Works on the rule that there is at most one link for each platform: the badges use the platform
 * as their key, and remove finds a link by it. The rule holds because parseSocialLinks keeps the
 * first link of each platform, and the popover is given only the platforms that are missing.
 */
function Links({ profile: { form, edit } }: { profile: Profile }) {
  const { links } = form
  const { capture } = useAnalytics()
  const [isAdding, setAdding] = useState(false)
  // Shared by two components: the popover's form gets it as its field, and Popover moves the focus
  // to it on opening.
  const address = useRef<HTMLInputElement>(null)
  // With only a GitHub link in the form this gives linkedin and x, in the order of PLATFORM_ORDER
  // whatever the order of the links. Once it is empty, the button for adding a link goes away.
  const missing = PLATFORM_ORDER.filter((each) => !links.some(({ platform }) => platform === each))

  // Sends the platform but not the address, which would tell who the person is.
  function report(event: string, platform: SocialPlatform): void {
    capture(event, { object_type: 'social_link', feature: 'account', surface: 'settings', platform })
  }
  function add(platform: SocialPlatform, url: string): void {
    // Puts the new link last, in a new array; the list in the form is readonly and stays as it
    // was. The order matters, since changesOf compares the links one by one.
    edit({ links: [...links, { platform, url }] })
    report('object_created', platform)
    // The popover is controlled by isAdding, so it has to be closed here after a link was added.
    setAdding(false)
  }
  function remove(platform: SocialPlatform): void {
    // Removing the last link leaves an empty list, which changesOf still treats as a change if
    // links were saved, so that the account's list is emptied too.
    edit({ links: links.filter((link) => link.platform !== platform) })
    report('object_deleted', platform)
  }

  return (
    <div className="flex w-full flex-wrap items-center gap-2.5">
      <span>You can find me on</span>
      {links.map((link) => (
        <SocialLinkBadge key={link.platform} {...link} onRemove={() => remove(link.platform)} />
      ))}
      {missing.length > 0 && (
        <Popover
          label="Add link"
          open={isAdding}
          onOpenChange={setAdding}
          align="start"
          initialFocus={address}
          trigger={
            <button
              type="button"
              className="flex h-9 items-center gap-1.5 rounded-pill border border-dashed border-ink-faint px-3.5 font-medium text-ink-soft transition-colors hover:border-ink hover:text-ink"
            >
              <Plus className="size-4" aria-hidden />
              {links.length > 0 ? 'Add another link' : 'Add link'}
            </button>
          }
        >
          <AddSocialLinkPopover
            platforms={missing}
            field={address}
            onAdd={add}
            onClose={() => setAdding(false)}
          />
        </Popover>
      )}
    </div>
  )
}
