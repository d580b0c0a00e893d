import { expect, it } from 'vitest';
import { getRouteDefForFeature, getRouteDefForRelatedEntity } from './routeDefHelper.ts';

const mapping = { PartyId: 'PartyId' };

it.each([
  ['contacts', 'accounts', undefined, 'create', { fieldMapping: mapping }, false],
  ['contacts', 'leads', undefined, 'create', { fieldMapping: mapping }, undefined],
  ['tasks', 'accounts', 'm2m', 'm2m', { name: ['relatedSearch'], fieldMapping: mapping }, undefined],
])('requests the %s of %s with the relation type %s', (name, parent, relation, type, query, useElastic) => {
  const request = getRouteDefForRelatedEntity(name, parent, mapping, {}, undefined, 'detail', 'summary-1', relation);
  expect(request).toMatchObject({ type, query, isRelated: true, context: { parentState: { objectName: parent } } });
  expect(request.useElastic).toBe(useElastic);
});

it('prefers the object name of a feature to its name', () => {
  expect(getRouteDefForFeature({ objectName: 'appointments', name: 'calls' }).objectName).toBe('appointments');
});
