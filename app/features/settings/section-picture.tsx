import { MovingPicture } from '../../components/moving-picture'
import { resource } from '../../components/resource'

/** A picture at the lower right of a section, where its rows leave room. */
export const SectionPicture = ({ name }: { name: string }) => (
  <MovingPicture
    src={resource(`icons/gifs_onboarding/${name}.gif`)}
    className="mt-auto w-[184px] shrink-0 self-end"
  />
)
