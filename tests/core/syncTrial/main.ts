import { parseArgs } from 'node:util';
import { policies, runTrial } from './trial.ts';

const { values } = parseArgs({
  options: { seed: { type: 'string' }, writes: { type: 'string', default: '1000' }, policy: { type: 'string' } },
});
const seed = Number(values.seed ?? Math.floor(Math.random() * 1_000_000));
const writes = Number(values.writes);

console.log(
  `Seed ${seed}, ${writes} writes for each policy. The same day again: npm run sync-trial -- --seed ${seed} --writes ${writes}`,
);
for (const conflictPolicy of policies.filter((policy) => values.policy === undefined || policy === values.policy)) {
  const start = performance.now();
  const faults = await runTrial({ seed, writes, conflictPolicy });
  const seconds = ((performance.now() - start) / 1000).toFixed(1);
  const name = conflictPolicy || 'the last write stands';
  console.log(`${faults.length > 0 ? 'FAILED' : 'held'}  ${name} (${seconds} s)`);
  for (const fault of faults) console.log(`  ${fault}`);
  if (faults.length > 0) process.exitCode = 1;
}
process.exit();
