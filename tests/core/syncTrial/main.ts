import { spawnSync } from 'node:child_process';
import { parseArgs } from 'node:util';
import { playSequences } from '../writePromises/command.ts';
import { policies, runTrial } from './trial.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    writes: { type: 'string' },
    policy: { type: 'string' },
    /** Dialects of the server, as in CRM_DIALECTS. */
    dialects: { type: 'string' },
    /** Uses the app's forms in a browser, instead of only the core. */
    screens: { type: 'boolean' },
    /** Uses pages whose requests go through the request cache. */
    pages: { type: 'boolean' },
    /** Plays all short sequences of events, instead of random days. */
    sequences: { type: 'boolean' },
    /** Maximum number of events in a sequence. */
    events: { type: 'string' },
    /** Kind of record or item that the sequences change, such as "new note". */
    place: { type: 'string' },
    /** Plays only this sequence, such as "edit > lose the answer > discard". */
    play: { type: 'string' },
  },
});
if (values.dialects !== undefined) process.env.CRM_DIALECTS = values.dialects;
if (values.sequences) {
  process.exit((await playSequences(values)) ? 0 : 1);
}
const seed = Number(values.seed ?? Math.floor(Math.random() * 1_000_000));
const writes = Number(values.writes ?? (values.screens || values.pages ? 100 : 1000));

if (values.screens || values.pages) {
  const [option, folder] = values.screens ? ['--screens', 'screenTrial'] : ['--pages', 'persistTrial'];
  console.log(`Repeat with: npm run sync-trial -- ${option} --seed ${seed} --writes ${writes}`);
  // The setup of the journeys builds the app and starts the browser.
  const { status } = spawnSync('npx', ['vitest', 'run', '--project', 'journeys', `tests/${folder}`], {
    stdio: 'inherit',
    env: { ...process.env, TRIAL_SEED: String(seed), TRIAL_FORMS: String(writes), TRIAL_WRITES: String(writes) },
  });
  process.exit(status ?? 1);
}

console.log(
  `Seed ${seed}, ${writes} writes for each policy. Repeat with: npm run sync-trial -- --seed ${seed} --writes ${writes}`,
);
for (const conflictPolicy of policies.filter((policy) => values.policy === undefined || policy === values.policy)) {
  const start = performance.now();
  const faults = await runTrial({ seed, writes, conflictPolicy });
  const seconds = ((performance.now() - start) / 1000).toFixed(1);
  const name = conflictPolicy || 'last write wins';
  console.log(`${faults.length > 0 ? 'FAILED' : 'passed'}  ${name} (${seconds} s)`);
  for (const fault of faults) console.log(`  ${fault}`);
  if (faults.length > 0) process.exitCode = 1;
}
process.exit();
