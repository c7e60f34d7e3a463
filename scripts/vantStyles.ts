import { Buffer } from 'node:buffer'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

const imports = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g
const functions: Record<string, string> = { showToast: 'toast', closeToast: 'toast', showDialog: 'dialog', showImagePreview: 'image-preview' }

/** Brings the style of each control along with `import { Popup } from 'vant'`, so that pages load only what they draw. */
export function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    enforce: 'post',
    transform(code, id) {
      if (id.includes('node_modules') || !code.includes('vant')) return
      const names = [...code.matchAll(imports)].flatMap(([, list = '']) => list.split(',').map(name => name.trim().split(/\s+as\s+/)[0]!))
      const styles = new Set(names.filter(Boolean).flatMap(stylesOf))
      if (styles.size) return { code: [...styles].map(file => `import '${file}'\n`).join('') + code, map: null }
    },
  }
}

function stylesOf(name: string): string[] {
  const folder = functions[name] ?? name.replace(/(?!^)[A-Z]/g, letter => `-${letter}`).toLowerCase()
  try {
    const list = readFileSync(new URL(`../node_modules/vant/es/${folder}/style/index.mjs`, import.meta.url), 'utf8')
    // Icons come for all controls at once.
    return [...list.matchAll(/import "(.+?)"/g)].filter(([, file = '']) => !/icon\/index/.test(file)).map(([, file = '']) => new URL(file, `file:///${folder}/style/`).pathname.replace(/^\//, 'vant/es/'))
  } catch {
    return []
  }
}

const iconFont = fileURLToPath(new URL('../node_modules/.cache/vant-icons.woff2', import.meta.url))

/** The controls' icon font lies inside their style; as a file of its own it loads only when a page draws such an icon. */
export function vantIconFont(): Plugin {
  return {
    name: 'vant-icon-font',
    enforce: 'pre',
    transform(code, id) {
      if (!id.includes('vant/es/icon/index.css')) return
      return code.replace(/src:url\(data:font\/woff2[^,]*,([^)]+)\)[^}]*/, (_, font: string) => {
        mkdirSync(dirname(iconFont), { recursive: true })
        writeFileSync(iconFont, Buffer.from(font, 'base64'))
        return `src:url(${iconFont}) format("woff2")`
      })
    },
  }
}
