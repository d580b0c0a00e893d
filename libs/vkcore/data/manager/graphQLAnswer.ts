import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { isObject } from '../../runtime/isObject.ts';
import { pathInCollection } from '../../util/keys.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from '../../util/values.ts';
import { createSelfLink } from './selfLinks.ts';

/** Maximum nesting of lists in an answer: records, their related records, and the child items of those. */
const levelsWithNodes = 3;

const isRecords = (value: unknown): value is RecordValues[] => Array.isArray(value) && value.every(isObject);

/** Omits records that were deleted after the service had read them. */
const omitDeletedRecords = (records: readonly RecordValues[], { resourceName, primaryKey }: TypeDefinition) =>
  records.filter((record) => !DeletedRecords.current.has(resourceName, record[primaryKey]));

/**
 * Converts the records of a GraphQL answer to the format of the business objects, in place. Related records become
 * plain lists, and child items become child collections. `resource` is the type of the top-level records, if the answer
 * uses another name for it.
 */
export async function reshapeAnswer(
  answer: RecordValues,
  limit: number,
  offset: number,
  resource?: string,
): Promise<void> {
  const provider = await MetadataProvider.getInstance();
  collapseNodes(answer, levelsWithNodes);
  const toCollection = (items: RecordValues[]): ChildCollection => {
    return { items, hasMore: items.length >= limit, offset, limit, count: items.length };
  };
  const wrapChildren = (record: RecordValues) => {
    for (const [name, value] of Object.entries(record)) if (isRecords(value)) record[name] = toCollection(value);
  };
  for (const [name, value] of Object.entries(answer)) {
    if (!isRecords(value)) continue;
    const type = provider.findType(resource ?? name);
    const records = type ? omitDeletedRecords(value, type) : value;
    answer[name] = records;
    for (const record of records) {
      for (const [member, items] of Object.entries(record)) {
        if (!isRecords(items)) continue;
        const relatedType = provider.findType(member);
        const related = relatedType && omitDeletedRecords(items, relatedType);
        record[member] = related ?? toCollection(items);
        for (const each of related ?? []) {
          wrapChildren(each);
          addContext(each, relatedType);
        }
      }
      addContext(record, type);
    }
  }
}

/** Replaces each `nodes` object with the records in it, without empty entries. */
function collapseNodes(container: RecordValues, levels: number): void {
  for (const [name, value] of Object.entries(container)) {
    const nodes = isObject(value) && 'nodes' in value ? value.nodes : undefined;
    if (!Array.isArray(nodes)) continue;
    const records = nodes.filter(isObject);
    container[name] = records;
    if (levels > 1) for (const record of records) collapseNodes(record, levels - 1);
  }
}

/** Adds the links, the ETag and the favorite mark that other code expects in a record. */
function addContext(record: RecordValues, type: TypeDefinition | undefined): void {
  if (!type) return;
  const { changeIndicator, UserFavorite: favorite } = record;
  const link = createSelfLink(type, record, 'href');
  addItemLinks(record, type, `${link.href}/child`);
  record['@context'] = { links: [link], ...(changeIndicator !== undefined && { headers: { ETag: changeIndicator } }) };
  delete record.changeIndicator;
  if (favorite === undefined) return;
  record[Constants.USER_FAVORITE_FIELD] = getFavoriteFieldValueFromPayload({ favorite }, 'favorite') === 'y';
  delete record.UserFavorite;
}

/** Adds links to child items, because an attachment's content is loaded from the URL of its item. */
function addItemLinks(record: RecordValues, { children }: TypeDefinition, root: string): void {
  for (const [name, { primaryKey }] of children) {
    const collection = record[name];
    for (const item of isChildCollection(collection) ? collection.items : []) {
      const href = pathInCollection(`${root}/${name}`, item[primaryKey]);
      item['@context'] = { links: [{ rel: 'self', kind: 'item', name, href }] };
    }
  }
}
