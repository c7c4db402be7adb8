/*
 * Draws the fixed introduction above the styles, with no state or input of its own.
 */
import { HeroBanner } from '../../components/hero-banner'
import { resource } from '../../components/resource'

/**
 * Both addresses are worked out once, when the module loads.
 */
const HERO_ILLUSTRATION = resource('icons/gifs_onboarding/profile.gif')
const APP_STRIP_ICON = resource('icons/figma-styles/hero-app-strip.svg')

/**
 * In wide windows the padding on the right is larger, so that the text keeps clear of the
 * illustration on that side.
 */
export const StylesBanner = () => (
  <HeroBanner
    imageSrc={HERO_ILLUSTRATION}
    imageClassName="right-6 bottom-0 h-40"
    className="mt-6 bg-pro-soft p-7 lg:pr-64"
  >
    <h2 className="text-title font-semibold text-ink-strong">Personalize your writing.</h2>
    <p className="mt-1.5 text-ink-soft">
      Create a style once and assign it to your apps.
      <br />
      Wembrix automatically rewrites your text in your preferred tone.
    </p>
    <p className="mt-4 flex w-fit items-center gap-2 rounded-pill bg-card/70 py-1 pr-3 pl-1 text-caption text-ink-soft">
      <img src={APP_STRIP_ICON} alt="Supported apps" className="h-6" />
      ...more
    </p>
  </HeroBanner>
)
