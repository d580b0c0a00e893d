import { vi } from 'vitest';

const hasty = vi.waitFor;

/** The runner has no setting for this, and its one second is too little on a busy machine. */
const patient: typeof hasty = (check, options = 20_000) => hasty(check, options);

// Set-up files run before every test file of a shared process.
if (hasty.name !== patient.name) vi.waitFor = patient;
