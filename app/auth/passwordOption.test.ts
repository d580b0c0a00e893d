import { expect, test } from 'vitest';
import { updatePasswordOption } from './passwordOption.ts';

test.each([
  ['yes', undefined, { value: 'Y', hasChanged: true }],
  [undefined, { value: 'N', hasChanged: false }, { value: 'Y', hasChanged: true }],
  ['not now', { value: 'Y', hasChanged: true }, { value: 'Y', hasChanged: false }],
  ['Y', { value: 'Y', hasChanged: false }, undefined],
  ['NO', undefined, { value: 'N', hasChanged: true }],
  ['n', { value: 'Y', hasChanged: false }, { value: 'N', hasChanged: true }],
  ['no', { value: 'N', hasChanged: true }, { value: 'N', hasChanged: false }],
  ['no', { value: 'N', hasChanged: false }, undefined],
] as const)(
  'the server setting %s changes the stored option %o to %o (undefined: nothing to store)',
  (answer, storedOption, newOption) => {
    expect(updatePasswordOption(answer, storedOption)).toEqual(newOption);
  },
);
