// The page's first content is in its markup. The rest is a large script, and the window appears before it has run.

void import('./root')
