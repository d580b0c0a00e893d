/*
 * Gives selectLayout small lists of layouts and checks which one it picks for a user with one role
 * and one region. Each row of the table holds the layouts in order and the expected id.
 */
import { expect, it } from 'vitest';
import type { LayoutDefinition } from './definition.ts';
import { selectLayout } from './select.ts';

const rep = { roles: ['REP'], regions: ['IE'] };

it.each<[string, LayoutDefinition[], string | undefined]>([
  [
    'the first of several active layouts',
    [
      { id: 'a', active: true },
      { id: 'b', active: true },
    ],
    'a',
  ],
  ['no layout if `active` is missing or a string', [{ id: 'a', active: 'true' }, { id: 'b' }], undefined],
  [
    'a layout for everyone instead of one for another role',
    [
      { id: 'a', active: true, assignedRoles: ['BOSS'] },
      { id: 'b', active: true },
    ],
    'b',
  ],
  ['a layout for everyone if its list of roles is empty', [{ id: 'a', active: true, assignedRoles: [] }], 'a'],
  ['no layout for another region', [{ id: 'a', active: true, assignedRegions: ['GB'] }], undefined],
  ['a layout for all regions', [{ id: 'a', active: true, assignedRegions: ['all'] }], 'a'],
  [
    'a layout whose expression is true',
    [
      { id: 'a', active: true, expression: 'no' },
      { id: 'b', active: true, expression: 'yes' },
    ],
    'b',
  ],
])('selects %s', (_, layouts, id) => {
  // The list view comes first with a layout open to everyone, so a search that ignored the view
  // type would return `list`.
  const views = [
    { type: 'Mobile.List', layouts: [{ id: 'list', active: true }] },
    { type: 'Mobile.Edit', layouts },
  ];
  // Just the expression `yes` counts as true. Without a match, `?.id` gives the undefined that
  // some rows expect.
  expect(selectLayout(views, 'Mobile.Edit', rep, (expression) => expression === 'yes')?.id).toBe(id);
});
