import { resource } from '../../components/resource'

/** At the lower right of a section, where its rows leave room. */
export const SectionPicture = ({ name }: { name: string }) => (
  <img
    src={resource(`icons/gifs_onboarding/${name}.gif`)}
    alt=""
    className="mt-auto w-[184px] shrink-0 self-end"
  />
)
