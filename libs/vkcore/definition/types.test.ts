/*
 * Tests how types are cached, how names and aliases lead to types, how requests get the key names
 * of their types, and how a new row survives export and import. Every test starts with a server
 * definition that extends the sample library by a second type, an alias and a feature name. The
 * tests reach these through the metadata provider and the lookup functions built on it.
 */
import { beforeEach, expect, test } from 'vitest';
import { sampleLibrary } from '../model/library.testing.ts';
import { Row } from '../model/row.ts';
import { importRow } from './importRow.ts';
import { MetadataProvider } from './metadataProvider.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';
import { getM2MQueryParams, getPrimaryKeyValueFromRequest, replaceParamsKey } from './requestQueries.ts';
import { getAliasResourceName, getResourceNameToUse } from './resourceNames.ts';
import { sampleDefinition, useCore } from './server.testing.ts';
import { getDetailQuery, getListQuery, getShapeDef } from './shapes.ts';

const core = useCore();

beforeEach(() => {
  const [entry] = sampleLibrary.types;
  // A copy of the library's first type under another name. The alias below makes a "deals" record
  // count as "calls" if its Status is CALL.
  const calls = { ...entry?.type, resourceName: 'calls' };
  const typeLib = {
    resources: sampleLibrary.resources,
    types: [...sampleLibrary.types, { type: calls }],
    aliases: [{ name: 'deals', alternateName: 'calls', criteria: [{ attribute: 'Status', value: 'CALL' }] }],
  };
  const features = [{ id: '1', name: 'chances', featureRestResource: 'deals' }];
  core.phone.answers.definitions = { data: { ...sampleDefinition('new'), typeLib, features } };
});

test('caches types until the definition changes', async () => {
  const types = await MetadataProvider.getInstance();
  const deals = await types.getType('deals');
  expect([await types.getType('deals'), await types.getType('nothing')]).toEqual([deals, undefined]);
  expect(await types.getShapeType('DealDetail')).toBe(await types.getShapeTypeByViewType('deals', 'edit'));
  // The comparison of arrays also checks the order of the keys.
  expect([...(await types.getObjectIndicies('deals')).keys()]).toEqual(['Name', 'Status', 'DealId']);

  core.phone.answers.definitions = { data: sampleDefinition('newer') };
  MetadataProviderFactory.release();
  await MetadataProviderFactory.getInstance();
  // `types` was obtained before the release and is used again on purpose: an instance that callers
  // already hold must answer from the new definition. The check is for identity, since the new
  // type may have equal content.
  expect(await types.getType('deals')).not.toBe(deals);
  expect(await types.getType('calls')).toBeUndefined();
});

test('finds the type for a name, and the alias for a record', async () => {
  const shape = await getShapeDef('deals');
  if (!shape) throw new Error('No shape');
  // The feature name "chances" leads to its resource "deals", while a name that nothing defines
  // comes back unchanged.
  expect(['chances', 'calls', 'other'].map(getResourceNameToUse)).toEqual(['deals', 'calls', 'other']);
  expect(getAliasResourceName(new Row(shape, { Status: 'CALL' }))).toBe('calls');
  expect(getAliasResourceName(new Row(shape, { Status: 'OPEN' }))).toBe('deals');
});

test('requests use the key names of their types', async () => {
  // The query "mine" belongs to the list shape only, so the same name finds nothing in the detail
  // shape.
  expect([(await getListQuery('deals', 'mine'))?.finder, await getDetailQuery('deals', 'mine')]).toEqual([
    'MyDeals',
    undefined,
  ]);
  const request = { objectName: 'deals', query: { params: { $key: '7' } } };
  expect(await getPrimaryKeyValueFromRequest(request)).toBe('7');
  // This changes the request in place: `$key` gives way to DealId, the key name of "deals", and
  // the value "7" stays.
  await replaceParamsKey('deals', request);
  expect(request.query.params).toEqual({ DealId: '7' });

  const shape = await getShapeDef('deals');
  const row = shape && new Row(shape, { AccountId: 5 });
  const related = { objectName: 'accounts', row, context: { parentState: { objectName: 'deals' } } };
  // The value comes from AccountId of the parent "deals" row, but the parameter has the name of
  // the key in "accounts", hence PartyId with the value 5.
  expect(await getM2MQueryParams(related, undefined)).toEqual({ PartyId: 5 });
});

test('restores a new record from text as it was, without the defaults that the user has removed', async () => {
  const shape = await getShapeDef('deals');
  if (!shape) throw new Error('No shape');
  const row = new Row(shape, { Name: 'Pumps' }, true);
  row.put('Amount', undefined);
  row.setIsFavorite(true);
  // JSON text omits properties that are undefined, so the cleared Amount must still be
  // recognizable in the export. Otherwise the restored changes would differ from those of the
  // original row.
  const restored = await importRow(JSON.parse(JSON.stringify(row.export())));
  expect([restored?.isNewRow(), restored?.isFavorite()]).toEqual([true, true]);
  expect(restored?.getChanges()).toEqual(row.getChanges());
});
