/*
 * Turns the command-line options into one settings object and runs Vitest with it in a child
 * process. The settings travel as JSON in an environment variable, and this process blocks until
 * Vitest ends.
 */
import { spawnSync } from 'node:child_process';
import { parseArgs } from 'node:util';
import { inputMethods, type Settings, settingsVariable } from './settings.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '1' },
    /** Prefixes of the pieces' names, separated by commas. */
    piece: { type: 'string', default: '' },
    /** One of `inputMethods`. */
    way: { type: 'string' },
    steps: { type: 'string', default: '25' },
    rounds: { type: 'string', default: '4' },
    windows: { type: 'string', default: '3' },
  },
});
/**
 * Undefined both without `--way` and for an unknown one; only the latter is an error.
 */
const inputMethod = inputMethods.find((each) => each === values.way);
if (values.way && !inputMethod)
  throw new Error(`Unknown way "${values.way}". Choose one of: ${inputMethods.join(', ')}`);

/**
 * Without `--seed`, draws a whole number from 0 to 999999.
 */
const settings: Settings = {
  seed: Number(values.seed ?? Math.floor(Math.random() * 1_000_000)),
  seeds: Number(values.seeds),
  pieces: values.piece.split(','),
  inputMethod,
  steps: Number(values.steps),
  rounds: Number(values.rounds),
  windows: Number(values.windows),
};
// Printed before the run, so that a drawn seed can be passed again as `--seed`.
console.log(`Seed ${settings.seed}`);
// The setup of the journeys builds the app and starts the browser.
const { status } = spawnSync('npx', ['vitest', 'run', '--config', 'tests/randomUse/vitest.config.ts'], {
  stdio: 'inherit',
  env: { ...process.env, [settingsVariable]: JSON.stringify(settings) },
});
// The status is null if a signal ended the child or it couldn't start; that counts as failure.
process.exit(status ?? 1);
