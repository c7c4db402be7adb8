// The pictures that move, by their file below resources/icons/.

import { calmDay, growth } from './scenes/heroes'
import { change, chat, email } from './scenes/learn'
import type { Scene } from './scenes/scene'
import { hello, languages, microphone, permissions, ready } from './scenes/setup'
import { handsFree, hold } from './scenes/shortcuts'

export const animations: Record<string, Scene> = {
  'gifs_onboarding/profile.gif': hello,
  'gifs_onboarding/permissions.gif': permissions,
  'gifs_onboarding/test_mic.gif': microphone,
  'gifs_onboarding/language_preference.gif': languages,
  'gifs_onboarding/hold_to_talk_1.gif': hold,
  'gifs_onboarding/Hands_free_double_tap.gif': handsFree,
  'gifs_onboarding/Learn_email.gif': email,
  'gifs_onboarding/learn_slack.gif': chat,
  'gifs_onboarding/learn_commands.gif': change,
  'gifs_onboarding/ready_finish_setup.gif': ready,
  'gifs_onboarding/homepage_hero.gif': calmDay,
  'gifs_onboarding/insights_hero.gif': growth,
}
