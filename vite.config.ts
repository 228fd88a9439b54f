import { getRequestListener } from '@hono/node-server'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'

export default defineConfig({
  plugins: [vantStyles(), vue(), tailwindcss(), demoSupplier()],
  resolve: { alias: { '@': new URL('./src', import.meta.url).pathname } },
  build: { target: 'es2022', assetsInlineLimit: 0, chunkSizeWarningLimit: 700 },
  test: { include: ['{src,demo}/**/*.test.ts'], environment: 'node' },
} as Parameters<typeof defineConfig>[0])

/** Each Vant control brings its own styles, in a layer below the utilities so that a class can change them. */
function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    enforce: 'pre',
    transform(code, id) {
      if (/\/vant\/.*\.css$/.test(id)) return `@layer vant {${code}}`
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

/** `npm run dev` answers the app's requests from the demo supplier, whose code reloads like the app's. */
function demoSupplier(): Plugin {
  return {
    name: 'demo-supplier',
    configureServer(server) {
      let world: unknown
      server.middlewares.use((request, response, next) => {
        if (!request.url?.startsWith('/v3/')) return next()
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
