// The page's first content is in its markup. The rest is a large script, and the window appears before it has run.

import '@fontsource-variable/inter'
import './styles.css'

void import('./root')
