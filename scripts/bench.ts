/*
 * Runs the benchmarks and reports whether they meet their goals. Files are first narrowed down by
 * their text, then loaded, and their measurements are selected by name. Those for Node run in this
 * process, those for the browser in Chromium, both through the same `Bench` interface. A lock
 * around the whole run keeps benchmarks of other processes from disturbing the results.
 */
import { Console } from 'node:console';
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { type Bench, withChromium } from '../bench/chromium.ts';
import { load, run } from '../bench/harness.ts';
import { type Finding, judge, table } from '../bench/report.ts';
import { contentPolicy } from '../crm-server/contentPolicy.ts';
import { sourceFiles } from './check.ts';
import { findChromium } from './chromium.mjs';
import { root, withLock } from './install.mjs';

const inThisProcess: Bench = {
  load: (file) => load(pathToFileURL(resolve(root, file)).href),
  run,
};

/**
 * Awaits each measurement before the next one starts, so that they don't compete for the
 * processor.
 */
async function runFiles(files: readonly string[], filter: string, bench: Bench): Promise<readonly Finding[]> {
  const findings: Finding[] = [];
  // Turns an error into a finding, so that the rest still runs. The outer call covers loading a
  // file, the inner one a single measurement.
  const attempt = async (name: string, work: () => Promise<void>) => {
    try {
      await work();
    } catch (error) {
      console.error(error);
      // The report gets only the first line of the error. The full error has gone to stderr.
      findings.push(judge({ name, error: String(error).split('\n', 1).join() }));
    }
  };
  for (const file of files) {
    await attempt(file, async () => {
      for (const name of await bench.load(file)) {
        if (!name.includes(filter)) continue;
        console.error(`${name} ...`);
        await attempt(name, async () => {
          findings.push(judge(await bench.run(name)));
        });
      }
    });
  }
  return findings;
}

/**
 * Returns the files that may contain a matching measurement. Loading others would slow down the measurements that
 * follow.
 */
async function findFiles(filter: string): Promise<readonly string[]> {
  const files = await sourceFiles(['bench/*.bench.ts']);
  // For "table/scroll" the area is "table/". A filter without a slash gives an empty area, which
  // every file contains. The area must appear literally in the file's text, or its measurements
  // aren't found.
  const [area] = filter.match(/^[^/]+\//) ?? [''];
  const texts = await Promise.all(files.map((file) => readFile(resolve(root, file), 'utf8')));
  return files.filter((_, index) => texts[index]?.includes(area));
}

async function runAll(filter: string): Promise<readonly Finding[]> {
  const files = await findFiles(filter);
  const isForBrowser = (file: string) => file.endsWith('.browser.bench.ts');
  const inNode = files.filter((file) => !isForBrowser(file));
  const inBrowser = files.filter(isForBrowser);
  // V8 applies this flag only to contexts created afterwards. That's why `gc` is taken from a new
  // context.
  setFlagsFromString('--expose-gc');
  globalThis.gc = runInNewContext('gc');
  const findings = await runFiles(inNode, filter, inThisProcess);
  if (inBrowser.length === 0) return findings;
  const options = { root, executablePath: await findChromium(), contentPolicy };
  return [...findings, ...(await withChromium(options, (bench) => runFiles(inBrowser, filter, bench)))];
}

/**
 * Runs the measurements whose names contain the filter. Waits until other benchmarks have finished. Returns whether all
 * goals are met.
 */
export async function bench(args: readonly string[]): Promise<boolean> {
  const { values, positionals } = parseArgs({
    args: [...args],
    options: { json: { type: 'boolean', default: false } },
    allowPositionals: true,
  });
  // Output of the measured code must not mix with the result.
  globalThis.console = new Console(process.stderr);
  // Joined with spaces, so a name of several words needs no quotes.
  const filter = positionals.join(' ');
  const notice = setTimeout(() => console.error('Waiting for another benchmark to finish ...'), 1000);
  const findings = await withLock('bench', () => {
    clearTimeout(notice);
    return runAll(filter);
  });
  const text = values.json ? JSON.stringify(findings, null, 2) : table(findings);
  // Waits until the text is written, since the caller then ends the process, which could cut off
  // piped output.
  await new Promise((done) => process.stdout.write(`${text}\n`, done));
  if (findings.length === 0) console.error(filter ? `No measurement matches "${filter}".` : 'No measurements found.');
  // An empty result counts as a failure, so a mistyped filter can't pass.
  return findings.length > 0 && findings.every(({ verdict }) => verdict === 'met' || verdict === 'no goal');
}
