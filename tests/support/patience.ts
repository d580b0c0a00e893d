import { vi } from 'vitest';

const defaultTimeout = 20_000;
const { waitFor, waitUntil } = vi;

/** The runner has no setting for these timeouts, and the default of one second is too short on a busy machine. */
const withDefaultTimeout = {
  waitFor: ((check, options = defaultTimeout) => waitFor(check, options)) satisfies typeof waitFor,
  waitUntil: ((check, options = defaultTimeout) => waitUntil(check, options)) satisfies typeof waitUntil,
};

// Setup files run before every test file, in a process that several of them share.
if (!('isPatient' in vi)) Object.assign(vi, withDefaultTimeout, { isPatient: true });
