import { jobs } from './demo/world/trades.ts';

const commonJobs = [
  'Account manager',
  'Chief executive officer',
  'Chief financial officer',
  'Consultant',
  'Director',
  'Engineer',
  'Founder',
  'General manager',
  'Head of purchasing',
  'Logistics manager',
  'Marketing manager',
  'Operations manager',
  'Owner',
  'Production manager',
  'Project manager',
  'Sales director',
  'Sales manager',
  'Technician',
];

/** By field, the texts that a scanned business card is held against before the device has seen any contacts. */
export const keywords = () => ({ JobTitle: [...jobs, ...commonJobs].sort() });
