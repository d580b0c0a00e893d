/*
 * Runs the shared file cases against the simulation and then checks what they can't express in
 * general: the life of a file's URL, failures on request, and what remains after a kill. The last
 * test keeps one storage and gives it to two runs in turn, as a phone does when its app restarts.
 */
import { expect, test } from 'vitest';
import { fileCases } from '../files/files.cases.ts';
import { FileError } from '../files/index.ts';
import { Faults } from './faults.ts';
import { FilesStorage, SimulatedFiles } from './files.ts';
import { Run } from './run.ts';

const place = { root: 'data', path: 'a.txt' } as const;

test.each(fileCases)('simulated files $title', async ({ act, result }) => {
  expect(await act(new SimulatedFiles(new FilesStorage(), new Run(), new Faults()))).toEqual(result);
});

test('a simulated file has a URL until it is released', async () => {
  const files = new SimulatedFiles(new FilesStorage(), new Run(), new Faults());
  await files.write(place, 'shown');
  const url = await files.url(place);
  expect(await (await fetch(url)).text()).toBe('shown');
  files.releaseUrl(url);
  await expect(fetch(url)).rejects.toThrow();
});

test('simulated files fail on request, and survive a killed run', async () => {
  const storage = new FilesStorage();
  const run = new Run();
  const faults = new Faults();
  const files = new SimulatedFiles(storage, run, faults);
  await files.write(place, 'old');
  // Applies to the next write only, which must fail without replacing "old".
  faults.failNext('files.write', new FileError('no-room', 'The phone is full'));
  await expect(files.write(place, 'new')).rejects.toMatchObject({ code: 'no-room' });
  run.kill();
  // Not awaited, since the answer to a killed run doesn't matter here. The next line checks that
  // the write had no effect.
  void files.write(place, 'after its death');
  expect(await new SimulatedFiles(storage, new Run(), faults).readText(place)).toBe('old');
});
