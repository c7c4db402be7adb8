import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { renderToStaticMarkup } from 'react-dom/server'
import { compile } from 'tailwindcss'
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

/**
 * The loading screen stands in the page itself, with all that it is drawn with, and is there as soon as the window is.
 * After its first look at a page that still loads, the engine draws nothing for half a second.
 */
const firstContent: Plugin = {
  name: 'first-content',
  async transformIndexHtml(html) {
    const markup = html
      .replace('<!-- loading screen -->', renderToStaticMarkup(LoadingScreen({})))
      // React asks for the picture ahead, which by then is in the markup.
      .replace(/<link rel="preload"[^>]*>/, '')
      .replace(/src="res:\/\/([^"]+\.svg)"/g, (_, file) => `src="${pictureData(file)}"`)
    return markup.replace('</head>', `<style>${await stylesOf(markup)}</style></head>`)
  },
}
const pictureData = (file: string) =>
  `data:image/svg+xml;base64,${readFileSync(here(`../resources/${file}`)).toString('base64')}`

/** What the style sheet says of the classes in a piece of markup. */
async function stylesOf(markup: string): Promise<string> {
  const { build } = await compile(readFileSync(here('styles.css'), 'utf8') + themeCss(), {
    loadStylesheet: async (name, base) => {
      const path = fileURLToPath(import.meta.resolve(`${name}/index.css`))
      return { path, base, content: readFileSync(path, 'utf8') }
    },
  })
  return build([...markup.matchAll(/class="([^"]*)"/g)].flatMap(([, names = '']) => names.split(' ')))
}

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
    // A single "…" as it is, and the engine would keep its whole script in two bytes for each letter, and several times.
    rolldownOptions: { output: { charset: 'ascii' } },
    // The window's content policy allows no font and no script from a `data:` address or in the markup.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 1500,
  },
})
