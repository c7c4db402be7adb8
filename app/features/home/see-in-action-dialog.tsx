/*
 * Plays a row of short films in a dialog, with arrows and dots to move between them. All slides
 * lie side by side in a strip that is shifted by whole widths, so index 2 moves it by -200%, and
 * the player exists just in the selected slide while the others hold a spinner. When a film ends,
 * the hook at the bottom moves on after a pause, and a choice made by hand goes through the same
 * hook so that it can call off that pending step.
 */
import { VideoOff } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { ArrowButton } from '../../components/ui/arrow-button'
import { Dialog } from '../../components/ui/dialog'
import { Spinner } from '../../components/ui/spinner'
import { VideoPlayer } from '../../components/video-player'
import type { SeeInActionSlide } from './slides'

const ADVANCE_AFTER_MS = 2000

interface SeeInActionDialogProps {
  /**
   * May be empty, while loading or for good; isLoading then decides between a spinner and the
   * crossed-out camera, and both arrows are disabled.
   */
  slides: SeeInActionSlide[]
  isLoading: boolean
  onClose(): void
}

/** Shows short films one after the other, until somebody chooses one. Only the film in view is loaded. */
export function SeeInActionDialog({ slides, isLoading, onClose }: SeeInActionDialogProps) {
  const { selected, goTo, advance } = useSelectedSlide(slides.length)
  // The first slide's title stands in if the index is past the end of the list; an empty list
  // gives no title.
  const title = (slides[selected] ?? slides[0])?.title
  return (
    <Dialog
      title="See Wembrix in action"
      hideTitle
      closeButton={false}
      focusSelf
      onClose={onClose}
      className="h-fit w-[min(760px,calc((100vh-11rem)*16/9))] overflow-hidden"
    >
      <div className="relative aspect-video overflow-clip bg-ink-strong">
        <div
          className="flex h-full transition-transform duration-300 ease-settle"
          style={{ transform: `translateX(-${selected * 100}%)` }}
        >
          {slides.map((slide, index) => (
            <div key={slide.id} className="grid h-full w-full shrink-0 place-items-center">
              {index === selected ? (
                <VideoPlayer
                  src={`youtube/${slide.youtubeVideoId}`}
                  title={slide.title}
                  autoPlay
                  onEnd={advance}
                />
              ) : (
                <Spinner className="size-8 text-white" />
              )}
            </div>
          ))}
        </div>
        {slides.length === 0 && (
          <span className="absolute inset-0 grid place-items-center text-white/40">
            {isLoading ? <Spinner className="size-8" /> : <VideoOff className="size-10" aria-hidden />}
          </span>
        )}
      </div>
      <div className="flex flex-col items-center gap-3 px-6 pt-5 pb-5">
        <p className="min-h-6 text-lead font-semibold text-ink-strong" aria-live="polite">
          {title}
        </p>
        <div className="flex items-center gap-3">
          <ArrowButton
            label="Previous slide"
            direction="back"
            disabled={selected === 0}
            onClick={() => goTo(selected - 1)}
          />
          <div className="flex items-center">
            {slides.map((slide, index) => (
              <button
                key={slide.id}
                type="button"
                aria-label={slide.title}
                aria-current={index === selected}
                onClick={() => goTo(index)}
                className="group grid h-6 min-w-6 place-items-center rounded-pill px-1"
              >
                <span
                  className={`h-2 rounded-pill transition-all duration-200 ${index === selected ? 'w-6 bg-accent-strong' : 'w-2 bg-edge group-hover:bg-ink-soft'}`}
                />
              </button>
            ))}
          </div>
          <ArrowButton
            label="Next slide"
            direction="forward"
            disabled={selected >= slides.length - 1}
            onClick={() => goTo(selected + 1)}
          />
        </div>
      </div>
    </Dialog>
  )
}

/**
 * Holds the index of the slide in view and the timer for the next one. It doesn't check the range:
 * the arrows are disabled at both ends, and the dots pass indexes of existing slides.
 */
function useSelectedSlide(count: number) {
  const [selected, setSelected] = useState(0)
  // A ref, since setting or clearing the timer must not cause a render.
  const advancing = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Closing the dialog during the pause would otherwise leave a timer that still fires.
  useEffect(() => () => clearTimeout(advancing.current), [])

  function goTo(index: number): void {
    // Without this, a film that had just ended would soon move the viewer away from the slide they
    // picked.
    clearTimeout(advancing.current)
    setSelected(index)
  }
  return {
    selected,
    goTo,
    /** Shows the next slide after a moment, and the first one after the last. */
    advance(): void {
      clearTimeout(advancing.current)
      // The remainder wraps the end round: with 3 slides, index 2 gives (2 + 1) % 3 = 0.
      advancing.current = setTimeout(() => goTo((selected + 1) % count), ADVANCE_AFTER_MS)
    },
  }
}
