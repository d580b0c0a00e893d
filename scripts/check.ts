import { spawn } from 'node:child_process';
import { copyFile, mkdir, readFile, rename } from 'node:fs/promises';
import { relative, resolve, sep } from 'node:path';
import { findForbiddenImports } from './borders.ts';
import { root } from './install.mjs';
import { locateInView, writeViews } from './views.ts';

interface Output {
  readonly ok: boolean;
  readonly text: string;
}

/** Runs a program from an installed package, without a shell. */
function run(script: string, args: readonly string[]): Promise<Output> {
  return new Promise((done, fail) => {
    const child = spawn(process.execPath, [resolve(root, 'node_modules', script), ...args], {
      cwd: root,
      // Long import chains overflow the linter's default stack.
      env: { ...process.env, RUST_MIN_STACK: '67108864' },
    });
    let text = '';
    child.stdout.on('data', (chunk) => {
      text += chunk;
    });
    child.stderr.on('data', (chunk) => {
      text += chunk;
    });
    child.on('error', fail);
    child.on('close', (code) => done({ ok: code === 0, text }));
  });
}

export function sourceFiles(patterns: readonly string[]): Promise<readonly string[]> {
  return new Promise((done, fail) => {
    const git = spawn('git', ['ls-files', '-z', '--cached', '--others', '--exclude-standard', '--', ...patterns], {
      cwd: root,
    });
    let names = '';
    git.stdout.setEncoding('utf8').on('data', (chunk) => {
      names += chunk;
    });
    git.on('error', fail);
    git.on('close', () => done([...new Set(names.split('\0').filter(Boolean))]));
  });
}

async function checkBorders(isWanted: (path: string) => boolean): Promise<Output> {
  const files = (await sourceFiles(['*.ts', '*.tsx'])).filter(isWanted);
  const findings = await Promise.all(
    files.map(async (path) => {
      const source = await readFile(resolve(root, path), 'utf8').catch(() => ''); // deleted, but not committed yet
      return findForbiddenImports(path, source);
    }),
  );
  const text = findings.flat().join('\n');
  return { ok: text === '', text };
}

/**
 * Checks the types, starting from the results of the last run. Each run works on a copy of these, since several can run
 * at once.
 */
async function compile(): Promise<Output> {
  const lastResults = resolve(root, '.cache/types.tsbuildinfo');
  const ownCopy = resolve(root, `.cache/types-${process.pid}.tsbuildinfo`);
  await mkdir(resolve(root, '.cache'), { recursive: true });
  await copyFile(lastResults, ownCopy).catch(() => {}); // the first run has none
  const project = await writeViews(await sourceFiles(['app/*.html']));
  const output = await run('typescript/bin/tsc', [
    ...['--project', project, '--pretty', 'false'],
    ...['--incremental', '--tsBuildInfoFile', ownCopy],
  ]);
  await rename(ownCopy, lastResults).catch(() => {});
  return output;
}

async function checkTypes(isWanted: (path: string) => boolean): Promise<Output> {
  const { ok, text } = await compile();
  if (ok) return { ok, text: '' };
  // Each finding begins with its path at the start of a line. Indented lines explain it.
  const findings = text
    .split(/\n(?=\S)/)
    .map((finding) => locateInView(finding.trimEnd()))
    .filter((finding) => {
      const path = /^(.+?)\(\d+,\d+\): /.exec(finding)?.[1];
      return path === undefined ? finding.trim() !== '' : isWanted(path);
    });
  // A misspelled element is reported again for each of its attributes.
  return { ok: findings.length === 0, text: [...new Set(findings)].join('\n') };
}

async function checkLint(paths: readonly string[]): Promise<Output> {
  const output = await run('@biomejs/biome/bin/biome', [
    'check',
    '--no-errors-on-unmatched',
    // Warnings don't fail the check, and would hide the errors.
    '--diagnostic-level=error',
    '--max-diagnostics=200',
    '--colors=off',
    ...paths,
  ]);
  if (output.ok) return { ok: true, text: '' };
  if (!/Formatter would have printed|Safe fix:/.test(output.text)) return output;
  const hint = `"npm run format -- ${paths.join(' ')}" fixes the format and applies every "Safe fix".`;
  return { ok: false, text: `${output.text.trimEnd()}\n\n${hint}` };
}

/**
 * Checks types, lint rules and borders of the given folders and files, or of everything. Prints the findings, and
 * returns whether there are none.
 */
export async function check(paths: readonly string[]): Promise<boolean> {
  const wantedPaths = paths.map((path) => relative(root, resolve(path)).split(sep).join('/'));
  const isWanted = (path: string) =>
    wantedPaths.length === 0 ||
    wantedPaths.some((folder) => folder === '' || path === folder || path.startsWith(`${folder}/`));
  const outputs = await Promise.all([
    checkTypes(isWanted),
    checkLint(wantedPaths.length ? wantedPaths : ['.']),
    checkBorders(isWanted),
  ]);
  for (const { text } of outputs) if (text) process.stdout.write(`${text.trimEnd()}\n`);
  return outputs.every(({ ok }) => ok);
}
