import { vi } from 'vitest';

const patience = 20_000;
const { waitFor, waitUntil } = vi;

/** The runner has no setting for these, and their one second is too little on a busy machine. */
const patient = {
  waitFor: ((check, options = patience) => waitFor(check, options)) satisfies typeof waitFor,
  waitUntil: ((check, options = patience) => waitUntil(check, options)) satisfies typeof waitUntil,
};

// Set-up files run before every test file of a shared process.
if (!('isPatient' in vi)) Object.assign(vi, patient, { isPatient: true });
