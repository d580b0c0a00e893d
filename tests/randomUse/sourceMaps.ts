import { SourceMap } from 'node:module';
import { resolve } from 'node:path';
import { build } from 'vite';

const root = resolve(import.meta.dirname, '../..');

/**
 * Builds the source maps, by name of the built file. The names depend only on the contents, so they match the served
 * files.
 */
async function buildMaps(): Promise<ReadonlyMap<string, SourceMap>> {
  const built = await build({
    configFile: resolve(root, 'vite.config.ts'),
    mode: 'workbench',
    logLevel: 'error',
    build: { write: false, sourcemap: 'hidden', reportCompressedSize: false },
  });
  const results = [built].flat().flatMap((result) => ('output' in result ? result.output : []));
  return new Map(
    results.flatMap((file) =>
      file.type === 'chunk' && file.map
        ? [[file.fileName, new SourceMap(JSON.parse(file.map.toString()))] as const]
        : [],
    ),
  );
}

/** Built immediately, because the sources may change during the visits. */
const maps = buildMaps();

/** Replaces positions in the built files with those in the sources. */
export async function nameSources(stack: string): Promise<string> {
  const positionInBuiltFile = /https?:\/\/[^/\s]+\/([\w./-]+\.js):(\d+):(\d+)/g;
  const sourceMaps = await maps;
  return stack.replace(positionInBuiltFile, (address, file: string, line: string, column: string) => {
    const origin = sourceMaps.get(file)?.findOrigin(Number(line), Number(column));
    return origin && 'fileName' in origin
      ? `${origin.fileName.replace(/^(\.\.\/)+/, '')}:${origin.lineNumber}:${origin.columnNumber}`
      : address;
  });
}
