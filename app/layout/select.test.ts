import { expect, it } from 'vitest';
import type { LayoutDefinition } from './definition.ts';
import { selectLayout } from './select.ts';

const rep = { roles: ['REP'], regions: ['IE'] };

it.each<[string, LayoutDefinition[], string | undefined]>([
  [
    'the first of several',
    [
      { id: 'a', active: true },
      { id: 'b', active: true },
    ],
    'a',
  ],
  ['only what is active, and not "true"', [{ id: 'a', active: 'true' }, { id: 'b' }], undefined],
  [
    'a role of the user',
    [
      { id: 'a', active: true, assignedRoles: ['BOSS'] },
      { id: 'b', active: true },
    ],
    'b',
  ],
  ['nobody left out by an empty list', [{ id: 'a', active: true, assignedRoles: [] }], 'a'],
  ['a region of the user', [{ id: 'a', active: true, assignedRegions: ['GB'] }], undefined],
  ['every region', [{ id: 'a', active: true, assignedRegions: ['all'] }], 'a'],
  [
    'a true expression',
    [
      { id: 'a', active: true, expression: 'no' },
      { id: 'b', active: true, expression: 'yes' },
    ],
    'b',
  ],
])('picks %s', (_, layouts, id) => {
  const views = [
    { type: 'Mobile.List', layouts: [{ id: 'list', active: true }] },
    { type: 'Mobile.Edit', layouts },
  ];
  expect(selectLayout(views, 'Mobile.Edit', rep, (expression) => expression === 'yes')?.id).toBe(id);
});
