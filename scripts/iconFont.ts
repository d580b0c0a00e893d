import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont';
import type { Plugin } from 'vite';
import { directedIcons, icons } from '../app/icons/names.ts';
import { root } from './install.mjs';

// These two packages have no types.
const require = createRequire(import.meta.url);
const toTrueType: (svgFont: string, options: { ts: number }) => { buffer: Uint8Array } = require('svg2ttf');
const { compress }: { compress(font: Uint8Array): Promise<Uint8Array> } = require('wawoff2');

interface Drawing {
  readonly name: string;
  readonly svg: string;
}

const firstCodePoint = 0xe000;

function readDrawings(): Promise<Drawing[]> {
  const folder = join(dirname(require.resolve('bootstrap-icons/package.json')), 'icons');
  return Promise.all(
    Object.entries(icons).map(async ([name, file]) => ({
      name,
      svg: await readFile(join(folder, `${file}.svg`), 'utf8'),
    })),
  );
}

/** Mirrors those icons that have a direction, for text from right to left. All drawings are 16 units wide. */
function mirror(drawings: readonly Drawing[]): Drawing[] {
  const directed: ReadonlySet<string> = directedIcons;
  return drawings.map(({ name, svg }) => {
    if (!directed.has(name)) return { name, svg };
    const mirrored = svg
      .replace(/<svg[^>]*>/, '$&<g transform="matrix(-1 0 0 1 16 0)">')
      .replace('</svg>', '</g></svg>');
    return { name, svg: mirrored };
  });
}

async function buildFont(drawings: readonly Drawing[]): Promise<Uint8Array> {
  const font = new SVGIcons2SVGFontStream({ fontName: 'vkm-icons', fontHeight: 1024, normalize: true });
  const svgFont = text(font);
  for (const [index, { name, svg }] of drawings.entries()) {
    const unicode = [String.fromCodePoint(firstCodePoint + index), name];
    font.write(Object.assign(Readable.from([svg]), { metadata: { name, unicode } }));
  }
  font.end();
  return compress(toTrueType(await svgFont, { ts: 0 }).buffer);
}

/** Builds the fonts for both text directions, unless they exist from an earlier run. Returns their folder. */
async function ensureFonts(): Promise<string> {
  const drawings = await readDrawings();
  const hash = createHash('sha256')
    .update(await readFile(fileURLToPath(import.meta.url), 'utf8'))
    .update(JSON.stringify([drawings, [...directedIcons]]));
  const folder = join(root, '.cache/icons', hash.digest('hex').slice(0, 16));
  await mkdir(folder, { recursive: true });
  const fonts = { 'icons.woff2': drawings, 'icons-rtl.woff2': mirror(drawings) };
  for (const [name, fontDrawings] of Object.entries(fonts)) {
    const path = join(folder, name);
    if (existsSync(path)) continue;
    // Written under another name first, since several builds may run at once.
    const unfinishedPath = `${path}.${process.pid}`;
    await writeFile(unfinishedPath, await buildFont(fontDrawings));
    await rename(unfinishedPath, path);
  }
  return folder;
}

/** Builds the icon font, and lets style sheets refer to it: url("icon-font/icons.woff2"). */
export function iconFont(): Plugin {
  return {
    name: 'icon-font',
    async config() {
      return { resolve: { alias: { 'icon-font': await ensureFonts() } } };
    },
  };
}
