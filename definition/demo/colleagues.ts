/**
 * Defines the fixed staff of the demo and derives their full names, mobile numbers and mail names.
 * The user and the manager are the same objects in the list of all colleagues, where activities
 * look up attendees by first name.
 */
interface Colleague {
  readonly id: number;
  readonly firstName: string;
  readonly lastName: string;
  readonly job: string;
}

/** User who signs in to the demo. */
export const user: Colleague = { id: 300_800_000_000_001, firstName: 'Niamh', lastName: 'Doyle', job: 'Field sales' };

export const manager: Colleague = {
  id: 300_800_000_000_003,
  firstName: 'Orla',
  lastName: 'Fitzgerald',
  job: 'Sales manager',
};

export const colleagues: readonly Colleague[] = [
  user,
  { id: 300_800_000_000_002, firstName: 'Cian', lastName: 'Moran', job: 'Field sales' },
  manager,
  { id: 300_800_000_000_004, firstName: 'Marek', lastName: 'Nowak', job: 'Service engineer' },
  { id: 300_800_000_000_005, firstName: 'Deirdre', lastName: 'Kelleher', job: 'Sales support' },
];

export const nameOf = ({ firstName, lastName }: Pick<Colleague, 'firstName' | 'lastName'>) =>
  `${firstName} ${lastName}`;

/**
 * Uses the last digit of the id: an id ending in 3 gives a number ending in 0103. Ids need
 * different last digits to give different numbers.
 */
export const mobileOf = ({ id }: Pick<Colleague, 'id'>) => `+353 86 555 010${id % 10}`;

/** Returns the part of an email address before the "@", with ASCII letters only. */
export const mailNameOf = ({ firstName, lastName }: Pick<Colleague, 'firstName' | 'lastName'>) =>
  `${firstName}.${lastName}`
    .normalize('NFD')
    .replace(/[^A-Za-z.]/g, '')
    .toLowerCase();
