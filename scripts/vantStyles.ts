import { readFileSync } from 'node:fs'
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
    return [...list.matchAll(/import "(.+?)"/g)].map(([, file = '']) => new URL(file, `file:///${folder}/style/`).pathname.replace(/^\//, 'vant/es/'))
  } catch {
    return []
  }
}
