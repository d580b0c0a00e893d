/*
 * Checks that the search ignores case and looks at both id and name: "VISIT" is in the id of one
 * action and the name of the other.
 */
import { expect, test } from 'vitest';
import { AppActionCollection, AppActionDefinition } from './appActions.ts';

test.for([
  ['VISIT', ['createVisit', 'plan']],
  ['createv', ['createVisit']],
  ['', []],
] as const)('finds actions by "%s"', ([text, ids]) => {
  const actions = new AppActionCollection([
    new AppActionDefinition('createVisit', 'New meeting'),
    new AppActionDefinition('plan', 'Plan visits'),
  ]);
  expect([...actions.search(text).getMapOfCollection().keys()]).toEqual(ids);
});
