import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { getRequestListener } from '@hono/node-server'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { build, defineConfig, normalizePath, type Plugin } from 'vite'
import { iconFont } from './scripts/icons.ts'

export default defineConfig({
  plugins: [iconFont(), vantStyles(), vue(), tailwindcss(), firstPage(), compiledAhead(), serviceWorker(), demoSupplier()],
  // Neither the app nor its libraries use Vue's Options API.
  define: { __VUE_OPTIONS_API__: false },
  resolve: {
    alias: [
      { find: '@', replacement: `${import.meta.dirname}/src` },
      // Leaflet's default file is larger, because nothing unused can be left out of it.
      { find: /^leaflet$/, replacement: 'leaflet/dist/leaflet-src.esm.js' },
    ],
  },
  build: {
    target: 'es2022',
    // The libraries' licences ask that every copy of the app contains them.
    license: { fileName: 'licenses.md' },
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      checks: { bundlerTimings: false, ineffectiveDynamicImport: false },
      output: {
        // Every start loads the names of all files. Their hashes can't be compressed, so they have the shortest length that is allowed.
        chunkFileNames: 'assets/[name]-[hash:7].js',
        assetFileNames: 'assets/[name]-[hash:7][extname]',
        // Far from the server, each file costs a round trip, and on a slow phone, each line of code costs time. What every tenth
        // page needs is in one file. Of the rest, a page only loads what it uses.
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 6 },
            { name: (id, modules) => (isNeededByWorkbench(id, modules) ? 'first' : null), debugName: 'first', priority: 4 },
            { name: 'common', minShareCount: 30, priority: 3 },
            // The map pages are the largest. Of the code that the tabs share, they only need this.
            { name: 'calls', test: /kit.device.phone|shipping.api/, minShareCount: 2, priority: 3 },
            // Only the first of the tabs has charts.
            { name: 'charts', test: /src.ui.chart|d3-/, minShareCount: 2, priority: 3 },
            { name: (id, modules) => (isNeededByTabs(id, modules) ? 'tabs' : null), debugName: 'tabs', minShareCount: 2, priority: 2 },
          ],
        },
      },
    },
  },
  test: {
    include: ['{src,demo}/**/*.test.ts'],
    environment: 'node',
    testTimeout: 60_000,
    // Since version 25, Node has its own `localStorage`, which would hide that of jsdom.
    execArgv: 'localStorage' in globalThis ? ['--no-experimental-webstorage'] : [],
  },
} as Parameters<typeof defineConfig>[0])

const WORKBENCH = 'src/pages/application/application/index.vue'
const TABS = ['home/home', 'order/order', 'customer/customer', 'goods/goods'].map((folder) => `src/pages/${folder}/index.vue`)

interface Modules {
  getModuleInfo(id: string): { importers: string[] } | null
}

/** Returns a function that tells whether any of these pages needs a module to be rendered. For the pages themselves it returns `false`. */
function neededBy(pages: string[]) {
  const known = new Map<string, boolean>()
  const isPage = (id: string) => pages.some((page) => id.split('?')[0].endsWith(page))
  function isNeeded(id: string, modules: Modules): boolean {
    if (isPage(id)) return true
    if (!known.has(id)) {
      known.set(id, false)
      known.set(id, modules.getModuleInfo(id)?.importers.some((importer) => isNeeded(importer, modules)) ?? false)
    }
    return known.get(id)!
  }
  return (id: string, modules: Modules) => !isPage(id) && isNeeded(id, modules)
}
const isNeededByWorkbench = neededBy([WORKBENCH])
const isNeededByTabs = neededBy(TABS)

/**
 * Preloads the first page. The login page is part of the start file. For signed-in users, the browser loads the workbench at
 * the same time, or the table of all pages if the URL names another page. The app decides later which page it opens.
 */
function firstPage(): Plugin {
  return {
    name: 'first-page',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle, chunk: start }) {
        if (!bundle) return
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const filesOf = (module: string) => {
          const { fileName, imports } = chunks.find((chunk) => chunk.facadeModuleId?.endsWith(module))!
          const scripts = [fileName, ...imports].filter((file) => file !== start?.fileName)
          const styles = chunks
            .filter((chunk) => scripts.includes(chunk.fileName))
            .flatMap((chunk) => [...(chunk.viteMetadata?.importedCss ?? [])])
          return JSON.stringify([...scripts, ...styles].map((file) => `/${file}`))
        }
        const isOther = `location.hash.startsWith('#/pages/') && !location.hash.startsWith('#/pages/application/application/')`
        const [others, workbench] = ['src/screens.ts', WORKBENCH].map(filesOf)
        const children = `if (localStorage.token) for (const href of ${isOther} ? ${others} : ${workbench})
  document.head.append(Object.assign(document.createElement('link'), href.endsWith('css') ? { rel: 'preload', as: 'style', crossOrigin: '', href } : { rel: 'modulepreload', href }))`
        return [{ tag: 'script', children, injectTo: 'head-prepend' }]
      },
    },
  }
}

/**
 * Makes Chromium compile each file as a whole in the background while it is loading, instead of function by function before the
 * first paint.
 */
function compiledAhead(): Plugin {
  return {
    name: 'compiled-ahead',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle)) if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      },
    },
  }
}

/**
 * Imports each Vant component from its own folder, so that a page doesn't load any others, and with its own styles. The styles
 * of Vant and of the map are put into a layer below the utilities, so that a class can override them.
 */
function vantStyles(): Plugin {
  let isBuild = false
  return {
    name: 'vant-styles',
    enforce: 'pre',
    configResolved: ({ command }) => void (isBuild = command === 'build'),
    transform(code, given) {
      // During development, file names end with a version query.
      const [id] = given.split('?')
      // Leaves out Vant's icon font, which contains all its icons. `style.css` shows the few that are used from our own font.
      if (id.endsWith('/vant/es/icon/index.css')) return ''
      if (/\/(vant|leaflet)\/.*\.css$/.test(id)) return `@layer vant {${code}}`
      if (!/\/src\/.*\.(vue|ts)$/.test(id)) return
      return code.replace(/import \{([^}]*)\} from 'vant'/g, (_, list: string) => {
        const names = list.split(',').map((name) => name.trim())
        const controls = names.filter((name) => /^[A-Z]\w+$/.test(name))
        const others = names.filter((name) => name && !controls.includes(name))
        const own = controls.map((name) => {
          const folder = `vant/es/${name.replace(/\B[A-Z]/g, '-$&').toLowerCase()}`
          // During development, all components come from one file. With separate files, each new component would reload the page.
          return `import { ${name} } from '${isBuild ? `${folder}/index` : 'vant'}'; import '${folder}/style/index'`
        })
        return [...(others.length ? [`import { ${others.join(', ')} } from 'vant'`] : []), ...own].join('; ')
      })
    },
  }
}

/** Builds the service worker, which gets the URLs of all files that it keeps on the phone. */
function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    async writeBundle({ dir = '' }) {
      const names = readdirSync(dir, { recursive: true, encoding: 'utf8' }).map((name) => normalizePath(name))
      // The barcode reader (.wasm) is left out, because it is large and most phones have their own.
      const kept = names.filter((name) => /\.(js|css|html|svg|png|woff2|webmanifest)$/.test(name))
      const urlOf = (name: string) => {
        if (name.startsWith('assets/')) return `/${name}`
        const file = readFileSync(`${dir}/${name}`)
        return `/${name}?${createHash('sha1').update(file).digest('hex')}`
      }
      await build({
        configFile: false,
        publicDir: false,
        logLevel: 'warn',
        define: { FILES: JSON.stringify(kept.map(urlOf)) },
        build: {
          target: 'es2022',
          outDir: dir,
          emptyOutDir: false,
          rolldownOptions: { input: 'src/kit/device/worker/worker.ts', output: { format: 'iife', entryFileNames: 'worker.js' } },
        },
      })
    },
  }
}

/** `npm run dev` answers the app's requests from the demo supplier, whose code reloads like the app's. */
function demoSupplier(): Plugin {
  return {
    name: 'demo-supplier',
    apply: 'serve',
    transformIndexHtml: () => [{ tag: 'script', children: readFileSync('demo/devices/phone.js', 'utf8'), injectTo: 'head-prepend' }],
    configureServer(server) {
      let world: unknown
      server.httpServer?.on('upgrade', (...call) => {
        if (call[0].url?.startsWith('/v3/speech'))
          void server.ssrLoadModule('/demo/speech/service.ts').then(({ dictation }) => dictation(...call))
        if (call[0].url?.startsWith('/devices/'))
          void server.ssrLoadModule('/demo/devices/devices.ts').then(({ deviceSockets }) => deviceSockets(() => world)(...call))
      })
      server.middlewares.use((request, response, next) => {
        if (!/^\/(v3\/|places\b|tiles\/|devices\b)/.test(request.url ?? '')) return next()
        void (async () => {
          const { seed } = await server.ssrLoadModule('/demo/seed.ts')
          const { supplier } = await server.ssrLoadModule('/demo/server.ts')
          const { withFreshOrders } = await server.ssrLoadModule('/demo/sorting/seed.ts')
          world ??= seed()
          await getRequestListener(supplier(() => withFreshOrders(world)).fetch)(request, response)
        })().catch(next)
      })
    },
  }
}
