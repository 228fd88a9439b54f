import { readFileSync } from 'node:fs'
import { getRequestListener } from '@hono/node-server'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { iconFont } from './scripts/icons.ts'

export default defineConfig({
  plugins: [iconFont(), vantStyles(), vue(), tailwindcss(), firstPage(), compiledAhead(), installable(), demoSupplier()],
  // Neither the app nor its controls use it.
  define: { __VUE_OPTIONS_API__: false },
  resolve: { alias: { '@': `${import.meta.dirname}/src` } },
  build: {
    target: 'es2022',
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      checks: { bundlerTimings: false, ineffectiveDynamicImport: false },
      output: {
        // Far from the server each file costs a trip, and on a slow phone each line its time. What every tenth page needs lies
        // in one file; of the rest, a page fetches only what it uses.
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 6 },
            { name: (id, modules) => (isNeededByWorkbench(id, modules) ? 'first' : null), debugName: 'first', priority: 4 },
            { name: 'common', minShareCount: 30, priority: 3 },
            // Maps, the heaviest pages, need no more than this of what the tabs share.
            { name: 'calls', test: /kit.device.phone|shipping.api/, minShareCount: 2, priority: 3 },
            // Of the tabs only the first draws any.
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
    // From 25 on Node has a storage of its own, which would stand before that of the pretended browser.
    execArgv: 'localStorage' in globalThis ? ['--no-experimental-webstorage'] : [],
  },
} as Parameters<typeof defineConfig>[0])

const WORKBENCH = 'src/pages/application/application/index.vue'
const TABS = ['home/home', 'order/order', 'customer/customer', 'goods/goods'].map((folder) => `src/pages/${folder}/index.vue`)

interface Modules {
  getModuleInfo(id: string): { importers: string[] } | null
}

/** Tells whether some of these pages can't be drawn without a module, other than the pages themselves. */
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
 * The login page comes with the start. For who is signed in, the browser begins at the same time to fetch the workbench, or
 * for another page the table of all pages; the start decides between them later.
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
 * Chromium then compiles a file whole while it arrives, in the background, instead of function by function on the way to the
 * first picture.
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
 * Each Vant control is taken from its own folder, so that a page brings along no others, and with its own styles. These lie in
 * a layer below the utilities so that a class can change them; so do those of the map.
 */
function vantStyles(): Plugin {
  let isBuild = false
  return {
    name: 'vant-styles',
    enforce: 'pre',
    configResolved: ({ command }) => void (isBuild = command === 'build'),
    transform(code, given) {
      // `npm run dev` gives files a version behind their name.
      const [id] = given.split('?')
      // Its font comes along whole; `style.css` shows the few icons that are used from ours.
      if (id.endsWith('/vant/es/icon/index.css')) return ''
      if (/\/(vant|leaflet)\/.*\.css$/.test(id)) return `@layer vant {${code}}`
      if (!/\/src\/.*\.(vue|ts)$/.test(id)) return
      return code.replace(/import \{([^}]*)\} from 'vant'/g, (_, list: string) => {
        const names = list.split(',').map((name) => name.trim())
        const controls = names.filter((name) => /^[A-Z]\w+$/.test(name))
        const others = names.filter((name) => name && !controls.includes(name))
        const own = controls.map((name) => {
          const folder = `vant/es/${name.replace(/\B[A-Z]/g, '-$&').toLowerCase()}`
          // While developing, all controls come in one file: one by one, each new one would reload the page.
          return `import { ${name} } from '${isBuild ? `${folder}/index` : 'vant'}'; import '${folder}/style/index'`
        })
        return [...(others.length ? [`import { ${others.join(', ')} } from 'vant'`] : []), ...own].join('; ')
      })
    },
  }
}

/** Makes the app installable, and lists its files for the worker that keeps them on the phone. */
function installable(): Plugin[] {
  return VitePWA({
    strategies: 'injectManifest',
    srcDir: 'src/kit/device/worker',
    filename: 'worker.ts',
    injectRegister: false,
    includeManifestIcons: false,
    // The reader of barcodes is large, and most phones have their own.
    injectManifest: { rollupFormat: 'iife', globPatterns: ['**/*.{js,css,html,svg,png,woff2}'] },
    manifest: {
      id: '/',
      name: 'Varnelo订货',
      short_name: 'Varnelo订货',
      description: '订货商城、进销存与客户管理一体化平台',
      lang: 'zh-CN',
      start_url: '/',
      display: 'standalone',
      orientation: 'portrait',
      theme_color: '#0052ff',
      background_color: '#f5f6fa',
      icons: [
        { src: '/icon-192.png', sizes: '192x192', type: 'image/png' },
        { src: '/icon-512.png', sizes: '512x512', type: 'image/png' },
        { src: '/icon-maskable.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
      ],
      shortcuts: [
        { name: '新增销售单', url: '/?shortcut=add', icons: [{ src: '/shortcut-add.png', sizes: '96x96', type: 'image/png' }] },
        { name: '搜索', url: '/?shortcut=search', icons: [{ src: '/shortcut-search.png', sizes: '96x96', type: 'image/png' }] },
      ],
      launch_handler: { client_mode: 'focus-existing' },
    },
  })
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
        if (!/^\/(v3\/|places\b|devices\b)/.test(request.url ?? '')) return next()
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
