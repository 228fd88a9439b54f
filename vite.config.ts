import { getRequestListener } from '@hono/node-server'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { iconFont } from './scripts/icons.ts'

export default defineConfig({
  plugins: [iconFont(), vantStyles(), vue(), tailwindcss(), installable(), demoSupplier()],
  resolve: { alias: { '@': `${import.meta.dirname}/src` } },
  build: {
    target: 'es2022',
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      output: {
        // Far from the server, a page made of forty small files waits longest for their number.
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 2 },
            { name: 'shared', minShareCount: 3, priority: 1 },
          ],
        },
      },
    },
  },
  test: { include: ['{src,demo}/**/*.test.ts'], environment: 'node' },
} as Parameters<typeof defineConfig>[0])

/** Each Vant control brings its own styles, in a layer below the utilities so that a class can change them; so does the map. */
function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    enforce: 'pre',
    transform(code, id) {
      // Its font comes along whole; `style.css` shows the few icons that are used from ours.
      if (id.endsWith('/vant/es/icon/index.css')) return ''
      if (/\/(vant|leaflet)\/.*\.css$/.test(id)) return `@layer vant {${code}}`
      if (!/\/src\/.*\.(vue|ts)$/.test(id)) return
      const names = [...code.matchAll(/import \{([^}]*)\} from 'vant'/g)]
        .flatMap(([, list]) => list.split(','))
        .map((name) => name.trim())
        .filter((name) => /^[A-Z]\w+$/.test(name) && !name.endsWith('Props') && !name.endsWith('Instance'))
      const styles = names.map((name) => `import 'vant/es/${name.replace(/\B[A-Z]/g, '-$&').toLowerCase()}/style/index'`)
      if (!styles.length) return
      return id.endsWith('.vue') ? code.replace(/(<script[^>]*>)/, `$1\n${styles.join('\n')}`) : `${styles.join('\n')}\n${code}`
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
        { name: '新增订单', url: '/?shortcut=add', icons: [{ src: '/shortcut-add.png', sizes: '96x96', type: 'image/png' }] },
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
    configureServer(server) {
      let world: unknown
      server.middlewares.use((request, response, next) => {
        if (!/^\/(v3\/|places\b)/.test(request.url ?? '')) return next()
        void (async () => {
          const { seed } = await server.ssrLoadModule('/demo/seed.ts')
          const { supplier } = await server.ssrLoadModule('/demo/server.ts')
          world ??= seed()
          await getRequestListener(supplier(() => world).fetch)(request, response)
        })().catch(next)
      })
    },
  }
}
