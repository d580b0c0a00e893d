/*
 * Checks the packaged application definition and settings, first against themselves and then
 * against the test server. The first test loads the types through the metadata provider and looks
 * up each name that shapes, layouts, relationships, the home page and the field mapping refer to.
 * The second runs the queries and lists of values, using the first record of each resource to fill
 * in the parameters. Both rely on loadTypes, which registers the definition before it requests the
 * provider.
 */
import { applicationDefinition, appSettings } from 'definition';
import { expect, test } from 'vitest';
import { type connection, model, services } from 'vkcore';
import { connect, signInHeaders } from './support.ts';

const packagedDefinition = applicationDefinition();
// The compiler checks both documents against the types that the core expects.
const definition: services.ApplicationDefinition = packagedDefinition;
const settings: services.AppSettings = appSettings();
const types = packagedDefinition.typeLib.types.map(({ type }) => type);

async function loadTypes(): Promise<(resourceName: string) => model.TypeDefinition> {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({ getDefaultAppDefinition: async () => definition });
  const provider = await services.MetadataProvider.getInstance();
  // The types are loaded together up front, so the returned function can look them up without
  // waiting. It throws on an unknown name, since the checks that follow would have nothing to work
  // with.
  const loaded = new Map(
    await Promise.all(
      types.map(async ({ resourceName }) => [resourceName, await provider.getType(resourceName)] as const),
    ),
  );
  return (resourceName) => {
    const type = loaded.get(resourceName);
    if (!type) throw new Error(`The definition has no type ${resourceName}`);
    return type;
  };
}

test('every name in the definition refers to something that exists', async () => {
  await connect();
  const typeOf = await loadTypes();
  const brokenReferences: string[] = [];
  // Collects the path of a missing name instead of stopping, so that one run reports every broken
  // reference.
  const check = (isThere: unknown, ...path: readonly unknown[]) => isThere || brokenReferences.push(path.join(' '));

  for (const json of types) {
    const type = typeOf(json.resourceName);
    const findAttribute = (path: string) => type.getAttribute(path);
    // The search service names a position after its address, such as "PrimaryAddress.GeoLocation".
    const searchAttributes = json.elasticAttributes.map(({ id }) => (id.endsWith('.GeoLocation') ? 'GeoLocation' : id));
    for (const id of [...json.displayAttributes.map(({ id }) => id), ...searchAttributes])
      check(findAttribute(id), json.id, id);
    for (const { name, sourceKey, targetKey } of json.relationships) {
      check(findAttribute(sourceKey), json.id, name, sourceKey);
      check(typeOf(name).getAttribute(targetKey), json.id, name, targetKey);
    }
    // Child types go through the same checks as their parent, including the one that their key is
    // an attribute.
    for (const owner of [type, ...type.getChildren().values()]) {
      check(owner.getAttribute(owner.getPrimaryKey()), json.id, owner.getResourceName(), 'key');
      for (const attribute of owner.getAttributes().values()) {
        const parent = attribute.getParentLov();
        // A list that depends on another field needs that field in the same owner, or there is
        // nothing to filter it by.
        if (parent) check(owner.getAttribute(parent), json.id, attribute.name, parent);
        if (attribute.lov) check(owner.getLovLinks().get(attribute.lov.childRef ?? ''), json.id, attribute.name);
      }
    }
    for (const { id, fields, queries, orderBy, ...shape } of json.shapes) {
      // If the shape itself is missing, the optional calls below return undefined, and its fields
      // are reported as broken.
      const shapeType = type.getShapeTypes().get(id);
      for (const field of fields) check(shapeType?.getFields().has(field.id), id, field.id);
      for (const { columnName } of orderBy) check(shapeType?.getFields().has(columnName), id, columnName);
      for (const query of queries)
        for (const param of query.params) check(findAttribute(param.id), id, query.id, param.id);
      // Not every shape declares children, so the property is tested before it is read.
      for (const child of 'children' in shape ? (shape.children ?? []) : []) {
        const childFields = shapeType?.getChildren().get(child.id)?.getFields();
        for (const field of child.fields) check(childFields?.has(field.id), id, child.id, field.id);
      }
    }
  }

  // Forms treat each of these as a single field, but save them as child items.
  const fieldsSavedInChildren = new Set([
    'contacts AttachedDocumentId',
    ...['To', 'CC', 'BCC'].map((name) => `conversationMessages ${name}`),
  ]);
  // Interactions and wrap-ups share one form.
  const interactions = typeOf('interactions');
  const wrapUps = typeOf('wrapUps');
  const actions = new Set(packagedDefinition.actions.map(({ id }) => id));
  for (const { featureRestResource, views, children } of packagedDefinition.features) {
    const type = typeOf(featureRestResource);
    const owners = [
      { owner: type, views },
      ...children.map((child) => ({ ...child, owner: type.getChildren().get(child.name) })),
    ];
    for (const { owner, views: ownerViews } of owners) {
      for (const { fieldSets, contextualActions } of ownerViews.flatMap(({ layouts }) => layouts)) {
        for (const { id } of contextualActions) check(actions.has(id), featureRestResource, id);
        // News and aggregated values aren't attributes of records.
        const recordFieldSets = fieldSets.filter(({ props }) => !props?.lumafact && !props?.aggregation);
        for (const { name } of recordFieldSets.flatMap(({ fields }) => fields)) {
          // A field may be an attribute of its owner, belong to the form shared with interactions,
          // or be saved as child items. The comparison with wrapUps works by identity, because
          // typeOf returns the same object each time.
          const isThere =
            owner?.getAttribute(name) ??
            (owner === wrapUps ? interactions.getAttribute(name) : undefined) ??
            fieldsSavedInChildren.has(`${featureRestResource} ${name}`);
          check(isThere, featureRestResource, owner?.getResourceName(), name);
        }
      }
    }
  }
  for (const { resource, queryName } of settings.homePage ?? []) {
    // Entries without a query name have nothing to look up.
    if (queryName) check(typeOf(resource).getQueries().has(queryName), 'home', resource, queryName);
  }
  for (const [resource, { id, name }] of Object.entries(packagedDefinition.entityFieldMapping)) {
    for (const attribute of [id, name]) check(typeOf(resource).getAttribute(attribute), 'mapping', resource, attribute);
  }
  // Comparing with an empty list makes a failure print all the broken paths.
  expect(brokenReferences).toEqual([]);
});

interface Page {
  readonly items: readonly Record<string, unknown>[];
}

/** Runs a query on the server, and returns its first records. */
async function fetchRows(
  handler: connection.RequestHandler,
  shape: model.ShapedTypeDefinition,
  query: string,
  values = {},
) {
  const action = shape.getTypeDefinition().getAction('get', false);
  if (!action) throw new Error(`${shape.id} has no action for reading`);
  // Asks for at most 5 records from the start. The values fill in the parameters of the query, so
  // a query that needs some can't be run without them.
  const url = new model.UrlDefinition(shape, undefined, undefined, [query], 0, 5, 'default', values);
  const data = (await handler.invokeAction(action, url, signInHeaders))?.data as Page | undefined;
  return (data?.items ?? []).map((item) => new model.Row(shape, item));
}

test('the server answers every query and every list of values in the definition', async () => {
  const { handler } = await connect();
  const typeOf = await loadTypes();
  // Types can share a list of values, and the set makes sure that each address is requested once.
  const listHrefs = new Set<string>();
  for (const { resourceName } of types) {
    const type = typeOf(resourceName);
    const shapes = [...type.getShapeTypes().values()];
    const list = shapes.find((shape) => shape.getViewType() === 'list');
    const detail = shapes.find((shape) => shape.getViewType() === 'detail');
    if (!list || !detail) throw new Error(`${resourceName} lacks a shape`);
    for (const owner of [type, ...type.getChildren().values()]) {
      // Cuts off the filter by parent value and everything after it, because no parent is chosen
      // here. A dependent list is thus requested as a whole.
      for (const link of owner.getLovLinks().values()) listHrefs.add(link.getHref().replace(/,ParentCode.*/, ''));
    }
    const [row] = await fetchRows(handler, list, 'default');
    expect(row, `definition/demo has no records of ${resourceName}`).toBeDefined();
    // A wrap-up is named after its notes, which may be missing.
    if (resourceName !== 'wrapUps') expect(row?.getPrimaryDisplayAttributeName(), resourceName).toMatch(/\w/);
    for (const name of list.getQueries().keys()) {
      // The parameters come from a real record. Other queries only have to run without an error,
      // but the default and the related search must find this record first.
      const found = await fetchRows(handler, list, name, row?.getCurrentValues());
      if (['default', 'relatedSearch'].includes(name)) expect(found[0]?.getUniqueKey()).toBe(row?.getUniqueKey());
    }
    const details = await fetchRows(handler, detail, 'default', row?.getCurrentValues());
    // The values of the list's row must lead the detail query to exactly this record.
    expect(details.map((found) => found.getUniqueKey())).toEqual([row?.getUniqueKey()]);
    // Both shapes must report the same ETag for an unchanged record. Otherwise a row from a list
    // would seem to be another version than the opened record.
    expect(details[0]?.getEtag()).toBe(row?.getEtag());
  }
  for (const href of listHrefs) {
    const { data } = await handler.get(`${href}&limit=100&onlyData=true`, signInHeaders);
    // An empty list fails too, since its first item is undefined. The address is given as the
    // message to show which list is affected.
    expect((data as Page).items[0], href).toMatchObject({
      LookupCode: expect.any(String),
      Meaning: expect.any(String),
    });
  }
});
