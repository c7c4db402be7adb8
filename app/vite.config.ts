import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { renderToStaticMarkup } from 'react-dom/server'
import { defineConfig, type Plugin } from 'vite'
import { LoadingScreen } from './shell/loading-screen.tsx'
import { themeCss } from './theme.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The style sheet takes its values from the tokens that the widget is drawn with. */
const designTokens: Plugin = {
  name: 'design-tokens',
  enforce: 'pre',
  transform: {
    filter: { id: /\/app\/styles\.css$/ },
    handler: (css) => ({ code: css + themeCss(), map: null }),
  },
}

/** The loading screen stands in the page itself, so that there is something to see before any script has run. */
const firstContent: Plugin = {
  name: 'first-content',
  transformIndexHtml: (html) =>
    html
      .replace('<!-- loading screen -->', renderToStaticMarkup(LoadingScreen({})))
      // The engine paints nothing before the first picture has come, and would have to ask for this one.
      .replace(/src="res:\/\/([^"]+\.svg)"/g, (_, file) => `src="${pictureData(file)}"`),
}
const pictureData = (file: string) =>
  `data:image/svg+xml;base64,${readFileSync(here(`../resources/${file}`)).toString('base64')}`

export default defineConfig({
  root: here('.'),
  base: './',
  plugins: [designTokens, tailwindcss(), react(), firstContent],
  // The application serves its pictures itself; a plain browser gets them from the development server.
  publicDir: here('../resources'),
  build: {
    outDir: here('../out/app'),
    emptyOutDir: true,
    copyPublicDir: false,
    target: 'safari17',
    // The window's content policy allows no font and no script from a `data:` address or in the markup.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1500,
  },
})
