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

/**
 * Returns common values by field. The app compares scanned business cards with them until the device has cached some
 * contacts.
 */
export const keywords = () => ({ JobTitle: [...jobs, ...commonJobs].sort() });
