/*
 * Measures how long a record with 500 children needs to find its own changes. The type definitions
 * describe an account with contacts as its children, and `prepare` creates a row from them and
 * edits it once. Both sides then ask that row 1000 times and don't modify it, so each repetition
 * starts from the same state.
 */
import { model } from 'vkcore';
import { measure } from './harness.ts';

const attributes = (...names: string[]) =>
  new Map(names.map((name) => [name, new model.Attribute({ name, type: 'string' })]));
/**
 * Both type definitions receive these same two empty maps.
 */
const withoutLists = { lovLinks: new Map(), itemLovLinks: new Map() };

const contact = new model.TypeDefinition({
  ...withoutLists,
  resource: 'Contact',
  label: 'Contacts',
  labelSingular: 'Contact',
  primaryKey: 'ContactId',
  attributes: attributes('ContactId', 'Name', 'Role', 'City', 'Email', 'Phone', 'Primary', 'Notes'),
  children: new Map(),
});
const account = new model.TypeDefinition({
  ...withoutLists,
  resource: 'accounts',
  label: 'Accounts',
  labelSingular: 'Account',
  primaryKey: 'PartyId',
  attributes: attributes('PartyId', 'Name'),
  children: new Map([['Contact', contact]]),
});
const shape = new model.ShapedTypeDefinition({ id: 'AccountDetail', viewType: 'detail', fields: [] }, account);

const items = Array.from({ length: 500 }, (_, index) => ({
  ContactId: 300_100_000 + index,
  Name: `Kim Weber ${index}`,
  Role: 'Buyer',
  City: 'Berlin',
  Email: `kim.weber.${index}@example.com`,
  Phone: '+49 30 1234567',
  Primary: index === 0,
  Notes: null,
}));

const repetitions = 1000;

// Baseline: comparing the data as text, which only shows whether anything has changed.
measure({
  name: 'core/getChanges on a record with 500 children',
  rounds: 9,
  goal: 0.35,
  prepare: () => {
    const row = new model.Row(shape, { PartyId: 1, Name: 'Meier & Sons', Contact: { items, count: items.length } });
    // Only the account's own name changes. The 500 contacts stay as they were passed in.
    row.put('Name', 'Meier & Daughters');
    return row;
  },
  work: (row) => {
    let changed = 0;
    for (let i = 0; i < repetitions; i++) changed += Object.keys(row.getChanges()).length;
    // Returning the sum keeps the results in use, so the engine can't drop the calls as
    // unnecessary.
    return changed;
  },
  baseline: (row) => {
    let changed = 0;
    for (let i = 0; i < repetitions; i++) {
      // Turns all current and all original values into text each time, including the children, and
      // counts at most one per repetition.
      if (JSON.stringify(row.getCurrentValues()) !== JSON.stringify(row.getSnapshot())) changed++;
    }
    return changed;
  },
});
