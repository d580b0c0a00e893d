import type { Found } from './notation.ts';

const always = ['mine'];

/** Conditions that lists of each type can have. */
const filters: Readonly<Record<string, readonly string[]>> = {
  accounts: ['town'],
  contacts: ['town'],
  opportunities: ['open', 'won', 'lost', 'amount', 'endAmount', 'day', 'period'],
  leads: ['open'],
  tasks: ['open', 'completed', 'overdue', 'day', 'period'],
  appointments: ['next', 'upcoming', 'day', 'period'],
  callReports: ['next', 'day', 'period'],
};
const allFilters = new Set(Object.values(filters).flat());

/** Intents that search for records of the type that the user names. */
const searches = new Set(['Get Sales Records', 'Count Sales Records', 'Get In Context', 'Get Fields']);

/** Returns a condition that the type doesn't have, as in "contacts over 100k". */
export function findUnsupported(intent: string, found: readonly Found[]): Found | undefined {
  const type = found.find(({ slot }) => slot === 'type')?.value;
  const supported = filters[String(type)];
  if (!supported || !searches.has(intent)) return undefined;
  return found.find(({ slot }) => allFilters.has(slot) && !supported.includes(slot) && !always.includes(slot));
}
