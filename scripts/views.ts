import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, posix, resolve } from 'node:path';
import { root } from './install.mjs';
import { writeView } from './viewCode.ts';

/** Folder of the generated code. Each file has the same path as its view. */
const folder = '.cache/views';

/** The class behind this view is in another folder. */
const startPage = 'app/index.html';

/** Finds the classes behind a view: those in `viewModel.ts`, or in the file that imports the view. */
async function findModels(
  view: string,
): Promise<{ readonly file: string; readonly classes: readonly string[] } | undefined> {
  if (view === startPage) return { file: 'app/start/appController.ts', classes: ['AppController'] };
  const siblingFiles = await readdir(resolve(root, dirname(view)));
  const candidates =
    view.endsWith('/view.html') && siblingFiles.includes('viewModel.ts')
      ? ['viewModel.ts']
      : siblingFiles.filter((name) => /(?<!\.test)\.ts$/.test(name));
  for (const name of candidates) {
    const file = posix.join(posix.dirname(view), name);
    const source = await readFile(resolve(root, file), 'utf8').catch(() => ''); // deleted in the meantime
    if (name !== 'viewModel.ts' && !source.includes(`'./${posix.basename(view)}?raw'`)) continue;
    const classes = [...source.matchAll(/^export (default )?(?:abstract )?class (\w+)/gm)].map(
      ([, isDefault, own = '']) => (isDefault ? `default as ${own}` : own),
    );
    if (classes.length > 0) return { file, classes };
  }
  return undefined;
}

const composites = 'app/kestrix-composites/kx-vkm';

/**
 * Finds the events of the app's own elements. Most list them in a metadata file. The others may fire any event from
 * these files.
 */
async function findEvents(): Promise<(tag: string) => ReadonlySet<string>> {
  const files = await readdir(resolve(root, composites), { recursive: true });
  const eventLists = files
    .filter((file) => /metadata\.ts$/i.test(file))
    .map(async (file): Promise<[string, readonly string[]]> => {
      const { metadata, choiceMetadata = metadata } = await import(resolve(root, composites, file));
      return [`kx-vkm-${posix.dirname(file)}`, Object.keys(choiceMetadata?.events ?? {})];
    });
  const allLists = await Promise.all(eventLists);
  const eventsByTag = new Map(allLists.map(([tag, events]) => [tag, new Set(events)]));
  const allEvents = new Set(allLists.flatMap(([, events]) => events));
  return (tag) => eventsByTag.get(tag) ?? (tag.startsWith('kx-vkm-') ? allEvents : new Set());
}

async function writeIfChanged(path: string, text: string): Promise<void> {
  if ((await readFile(path, 'utf8').catch(() => undefined)) === text) return;
  await mkdir(dirname(path), { recursive: true });
  // Another check may be reading the file.
  const temporaryPath = `${path}.${process.pid}`;
  await writeFile(temporaryPath, text);
  await rename(temporaryPath, path);
}

const kitNames = 'attribute decide element entries entry event given holds listen show use'
  .split(' ')
  .map((name) => `$${name}`);

/**
 * Generates the code for all views, and a project that includes it with all other code. Returns the path of the
 * project.
 */
export async function writeViews(views: readonly string[]): Promise<string> {
  const events = await findEvents();
  const written = await Promise.all(
    views.map(async (view) => {
      const path = `${folder}/${view.replace(/\.html$/, '.ts')}`;
      const html = await readFile(resolve(root, view), 'utf8').catch(() => undefined);
      if (!html || !/\[\[|\{\{|<kx-/.test(html)) return undefined;
      const relativeToView = (file: string) => posix.relative(posix.dirname(path), file);
      const models = await findModels(view);
      const names = models?.classes.map((name) => name.replace('default as ', ''));
      const type = names?.map((name) => `typeof ${name}`).join(' | ') ?? 'typeof NoClassBesideTheView';
      const declarations = [
        models
          ? `import type { ${models.classes.join(', ')} } from '${relativeToView(models.file)}';`
          : 'declare class NoClassBesideTheView {}',
        `import { ${kitNames.join(', ')}, type Context } from '${relativeToView('scripts/viewKit.ts')}';`,
        `declare const $data: InstanceType<${type}>; declare const $context: Context<${type}>;`,
        `$use($data, $context, ${kitNames.join(', ')});`,
      ];
      await writeIfChanged(resolve(root, path), writeView(html, declarations.join(' '), events));
      return path;
    }),
  );
  const writtenPaths = new Set(written);
  for (const name of await readdir(resolve(root, folder), { recursive: true }).catch(() => [])) {
    const path = posix.join(folder, name);
    if (path.endsWith('.ts') && !writtenPaths.has(path)) await rm(resolve(root, path), { force: true });
  }
  const { include = [], exclude = [] } = JSON.parse(await readFile(resolve(root, 'tsconfig.json'), 'utf8'));
  const up = (path: string) => `../${path}`;
  const project = { extends: '../tsconfig.json', include: [...include.map(up), 'views'], exclude: exclude.map(up) };
  await writeIfChanged(resolve(root, '.cache/tsconfig.json'), JSON.stringify(project));
  return '.cache/tsconfig.json';
}

/** Converts a finding in the generated code to one in the view. */
export function locateInView(finding: string): string {
  return finding.replace(/^\.cache\/views\/(\S+)\.ts\((\d+),\d+\)/, '$1.html($2,1)');
}
