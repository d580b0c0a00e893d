import { positionFields } from '../positions.ts';
import { type Condition, type ObjectType, where } from './objectType.ts';
import type { Collection } from './resource.ts';

const criteriaOf = ({ only }: ObjectType) => only.map(({ attribute, value }) => where(attribute, 'equals', value));

const query = (id: string, params: readonly Condition[]) => ({ id, type: 'qbe' as const, params });

/**
 * Returns the queries by parent record, and the type's own queries. They are available for lists and for complete
 * records.
 */
function namedQueriesOf(type: ObjectType) {
  const criteria = criteriaOf(type);
  const byParent = type.related
    .filter(({ type: kind }) => kind === 'm21')
    .map(({ name, sourceKey }) => query(name, [...criteria, where(sourceKey, 'equals')]));
  const { default: _defaultConditions, ...namedQueries } = type.queries;
  return [
    ...byParent,
    ...Object.entries(namedQueries).map(([id, conditions]) => query(id, [...criteria, ...conditions])),
  ];
}

/** Returns the queries that every list supports: all records, by text, by keys, and by parent record. */
function queriesOf(type: ObjectType) {
  const criteria = criteriaOf(type);
  const { key } = type.resource;
  const { default: defaultConditions = [] } = type.queries;
  const byText = type.search.map(
    (id, index): Condition => ({
      ...where(id, 'contains'),
      ...(index > 0 && { conjunction: 'or' }),
    }),
  );
  return [
    query('default', [...criteria, ...defaultConditions]),
    ...(byText.length > 0 ? [query('simpleSearch', [...criteria, ...byText])] : []),
    query('relatedSearch', [where(key, 'in')]),
    query('picker_all', criteria),
    ...namedQueriesOf(type),
  ];
}

function ordersOf({ orders }: ObjectType) {
  return orders.map((order, index) => {
    const columnName = order.replace(/^-/, '');
    return {
      id: index === 0 ? 'default' : columnName,
      columnName,
      sortOrder: order === columnName ? ('asc' as const) : ('desc' as const),
    };
  });
}

/** Returns all attributes except ConflictId, which only identifies writes. */
const withoutConflictId = (attributes: Collection['attributes']) =>
  Object.keys(attributes).filter((name) => name !== 'ConflictId');

const toIds = (names: Iterable<string>) => [...new Set(names)].map((id) => ({ id }));

function shapesOf(type: ObjectType) {
  const { id, resource, card, display, search, alsoInLists, orders, related, without, alsoInHead, head } = type;
  const keys = [resource.key, resource.alternateKey, type.referredBy].filter((name) => name !== undefined);
  // Forms for new related records copy these keys and names from the record in the list.
  const parentFields = related
    .filter(({ type: kind }) => kind === 'm21')
    .flatMap(({ sourceKey, title = [] }) => [sourceKey, ...title.slice(0, 1)]);
  const sortAttributes = orders.map((order) => order.replace(/^-/, ''));
  const rights = resource.isWritable ? ['UpdateFlag', 'DeleteFlag'] : [];
  const position = positionFields[resource.name];
  // Lists also load the first attributes of a record's page, so that they appear as soon as the user taps a card, even
  // offline.
  const pageAttributes = [...Object.values({ ...alsoInHead, ...head?.places }), ...type.firstFacts];
  // Forms that are opened offline would otherwise show unknown values as empty.
  const editedAttributes = Object.entries(resource.attributes).flatMap(([name, attribute]) => {
    const { display, editedAs = display, updatable } = attribute;
    return updatable === false || editedAs === 'none' || type.without.includes(name) ? [] : name;
  });
  const listAttributes = [
    resource.key,
    ...display,
    ...Object.values(card.places),
    ...search,
    ...sortAttributes,
    ...parentFields,
  ];
  return [
    {
      id: `${id}Master`,
      viewType: 'list' as const,
      fields: toIds([
        ...listAttributes,
        ...Object.values(type.searchResult?.places ?? {}),
        ...pageAttributes,
        ...(resource.isWritable ? editedAttributes : []),
        ...alsoInLists,
        ...type.only.map(({ attribute }) => attribute),
        'LastUpdateDate',
        ...('RecordSet' in resource.attributes ? ['RecordSet'] : []),
        // The map only shows records that arrive with their position.
        ...(position && position in resource.attributes ? [position] : []),
        ...rights,
      ]),
      queries: queriesOf(type),
      orderBy: ordersOf(type),
    },
    {
      id: `${id}Detail`,
      viewType: 'detail' as const,
      fields: toIds(withoutConflictId(resource.attributes).filter((name) => !without.includes(name))),
      children: Object.entries(resource.children).map(([child, { attributes }]) => ({
        id: child,
        viewType: 'list' as const,
        fields: toIds(withoutConflictId(attributes)),
      })),
      queries: [
        query(
          'default',
          keys.map((name) => where(name, 'equals')),
        ),
        ...namedQueriesOf(type),
      ],
      orderBy: ordersOf(type),
    },
  ];
}

export function typeJson(type: ObjectType) {
  const { id, name: resourceName, labels, resource, only, defaults = {}, display, search, related } = type;
  const [labelSingular, label] = labels;
  const position = positionFields[resourceName];
  const initialValues = [...only.map(({ attribute, value }) => [attribute, value]), ...Object.entries(defaults)];
  const attachmentTypeName = Object.keys(resource.children).find((name) => name.startsWith('Attachment'));
  return {
    id,
    resourceName,
    ...(type.ignoreSmartAccess && { ignoreSmartAccess: true }),
    label,
    labelSingular,
    keys: {
      primaryKey: resource.key,
      ...(resource.alternateKey && { alternateKey: resource.alternateKey }),
      children: Object.entries(resource.children).map(([child, { key }]) => ({ id: child, primaryKey: key })),
    },
    ...(initialValues.length > 0 && {
      attributeOverrides: {
        attributes: initialValues.flatMap(([name, defaultValue]) =>
          defaultValue === undefined ? [] : [{ name, defaultValue }],
        ),
      },
    }),
    displayAttributes: display.map((attribute, index) => ({
      id: attribute,
      importance: index === 0 ? ('primary' as const) : ('secondary' as const),
    })),
    elasticAttributes: [
      ...search.map((attribute) => ({ id: attribute, pqeRestAttributeName: attribute })),
      // Text searches on the phone use all attributes in this list, and must not find records by their coordinates.
      ...(position && !(position in resource.attributes) ? [{ id: position }] : []),
    ],
    relationships: related.map(({ name, type: kind, sourceKey, targetKey }) => ({
      name,
      type: kind,
      sourceKey,
      targetKey,
    })),
    ...(attachmentTypeName && { attachmentTypeName }),
    shapes: shapesOf(type),
  };
}

export const aliasesOf = (types: readonly ObjectType[]) =>
  types
    .filter(({ only }) => only.length > 0)
    .map(({ name, resource, only }) => ({ name: resource.name, alternateName: name, criteria: only }));
