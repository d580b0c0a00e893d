import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { isObject } from '../../runtime/isObject.ts';
import { addressIn } from '../../util/keys.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from '../../util/values.ts';
import { createSelfLink } from './selfLinks.ts';

/** A record's child collections lie three levels below the answer, those of its related records included. */
const levelsWithNodes = 3;

const isRecords = (value: unknown): value is RecordValues[] => Array.isArray(value) && value.every(isObject);

/** Without those that were deleted since the service has read them. */
const leaveOutDeleted = (records: readonly RecordValues[], { resourceName, primaryKey }: TypeDefinition) =>
  records.filter((record) => !DeletedRecords.current.has(resourceName, record[primaryKey]));

/**
 * Gives the records of a GraphQL answer, by resource, the form that business objects have, in place: related records as
 * plain lists, child collections as such. `resource` is what the records are when their member has another name.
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
    const records = type ? leaveOutDeleted(value, type) : value;
    answer[name] = records;
    for (const record of records) {
      for (const [member, items] of Object.entries(record)) {
        if (!isRecords(items)) continue;
        const relatedType = provider.findType(member);
        const related = relatedType && leaveOutDeleted(items, relatedType);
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

/** Leaves out what stands in the place of a record. */
function collapseNodes(holder: RecordValues, levels: number): void {
  for (const [name, value] of Object.entries(holder)) {
    const nodes = isObject(value) && 'nodes' in value ? value.nodes : undefined;
    if (!Array.isArray(nodes)) continue;
    const records = nodes.filter(isObject);
    holder[name] = records;
    if (levels > 1) for (const record of records) collapseNodes(record, levels - 1);
  }
}

/** What readers of records expect beside the attributes. */
function addContext(record: RecordValues, type: TypeDefinition | undefined): void {
  if (!type) return;
  const { changeIndicator, UserFavorite: favorite } = record;
  const link = createSelfLink(type, record, 'href');
  addItemLinks(record, type, `${link.href}/child`);
  record['@context'] = {
    links: [link],
    ...(changeIndicator !== undefined && { headers: { ETag: changeIndicator } }),
  };
  delete record.changeIndicator;
  if (favorite === undefined) return;
  record[Constants.USER_FAVORITE_FIELD] = getFavoriteFieldValueFromPayload({ favorite }, 'favorite') === 'y';
  delete record.UserFavorite;
}

/** The content of an attachment is found by its item's address. */
function addItemLinks(record: RecordValues, { children }: TypeDefinition, root: string): void {
  for (const [name, { primaryKey }] of children) {
    const collection = record[name];
    for (const item of isChildCollection(collection) ? collection.items : []) {
      const href = addressIn(`${root}/${name}`, item[primaryKey]);
      item['@context'] = { links: [{ rel: 'self', kind: 'item', name, href }] };
    }
  }
}
