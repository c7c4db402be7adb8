import { useQuery } from '@tanstack/react-query'
import { asList, asRecord } from '../../../shared/backend/read'
import { staticContentUrl } from '../../../shared/build-settings'

export interface SeeInActionSlide {
  id: string | number
  title: string
  youtubeVideoId: string
}

function isSlide(value: unknown): value is SeeInActionSlide {
  const { id, title, youtubeVideoId } = asRecord(value) ?? {}
  return (
    (typeof id === 'string' || typeof id === 'number') &&
    typeof title === 'string' &&
    title.trim() !== '' &&
    typeof youtubeVideoId === 'string' &&
    /^[\w-]{11}$/.test(youtubeVideoId)
  )
}

/** Reads the list of films, and leaves out what can't be shown. */
export const readSlides = (file: unknown): SeeInActionSlide[] => asList(file).filter(isSlide)

/** Fetches the list, which is a public file: the request carries neither the session nor anything else of the user. */
async function fetchSlides(): Promise<SeeInActionSlide[]> {
  const response = await fetch(staticContentUrl('/content/see-in-action-slides.json'))
  if (!response.ok) throw new Error(`Failed to load slides: ${response.status}`)
  return readSlides(await response.json())
}

export const useSeeInActionSlides = () =>
  useQuery({
    queryKey: ['see-in-action-slides'],
    queryFn: fetchSlides,
    staleTime: Number.POSITIVE_INFINITY,
  })
