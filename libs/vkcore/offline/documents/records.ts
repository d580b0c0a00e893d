/*
 * Keeps each record in a document of its own and answers lookups, queries, text searches and
 * favorite lists from those documents. On the way in, a descriptor is completed from the stored
 * record and turned into columns; on the way out, toRecord builds a descriptor from them. Changes
 * run in the queue of `entries`, because they read before they write, while reads don't wait for
 * it. Lookups by key signal a missing record with an objectId that isn't above 0, which the other
 * methods test for.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getTypeAliases } from '../../definition/resourceNames.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { QuerySet } from '../../model/querySet.ts';
import { splitValues } from '../../model/restQuery.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { matchText, toSearchWords } from '../../util/searchText.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { createQueryTest } from '../overlay/queryTest.ts';
import type { PersistenceManager as Manager } from '../persistenceManager.ts';
import { sortRecords } from '../sortRecords.ts';
import { toObjectDescrip } from '../sql/objects.ts';
import { type AddingOptions, completeFromStored, type RecordKey, toStoredColumns } from '../sql/records.ts';
import { type Entries, idOf } from './entries.ts';

/**
 * obj_id holds the primary key as text. The numeric id that descriptors need is derived from it on
 * reading.
 */
type RecordEntry = Readonly<ReturnType<typeof toStoredColumns> & Record<'obj_type' | 'pri_key' | 'obj_id', string>>;

/**
 * Type 'deals' with key '7' gives 'obj/deals/7'. Stored pages contain these strings and clearTypes
 * removes by their prefixes, so the format can't change here alone.
 */
export const recordKeyOf = ({ objectType, primaryKey }: RecordKey): string => `obj/${objectType}/${primaryKey}`;

/** Ids in descriptors must be numbers, but not every key is one. */
const toObjectId = (key: string) => (/^[1-9]\d{0,14}$/.test(key) ? Number(key) : idOf(key));

/**
 * Key '42' gives the id 42, while '007', '0' and 'A1' get a hashed id. Up to 15 digits stay exact
 * as a number, and both ways give an id above 0, which marks the record as found.
 */
const toRecord = (entry: RecordEntry) => toObjectDescrip({ ...entry, obj_id: toObjectId(entry.obj_id) });

function filterByQuery(
  records: readonly ObjectDescrip[],
  set: QuerySet,
  type: TypeDefinition,
): readonly ObjectDescrip[] {
  const params = [...set].map(
    ([id, { operator = 'equals', conjunction = 'and' }]) => new QueryParam({ id, operator, conjunction }),
  );
  // The test takes operators and values separately, joined by id. For "in", in upper or lower
  // case, the value is first split into a list.
  const values = [...set].map(([id, { operator, value }]) => [
    id,
    operator?.toLowerCase() === 'in' ? splitValues(value) : value,
  ]);
  const matches = createQueryTest(
    Object.assign(new Query({ id: 'local', type: 'qbe' }), { params }),
    Object.fromEntries(values),
    type,
  );
  return records.filter((record) => matches(record.getPayload()));
}

/** Cached records. There is no index: a query reads all records of its type. */
export class DocumentRecords {
  constructor(private readonly entries: Entries) {}

  /** Returns an empty descriptor if there is no such record. */
  async _getObjectWithKey(key: string): Promise<ObjectDescrip> {
    const entry = await this.entries.read<RecordEntry>(key);
    return entry ? toRecord(entry) : new ObjectDescrip();
  }

  /**
   * Must run inside `entries.change`. Keeps stored data that the descriptor lacks, such as a favorite mark. With
   * `merge`, also keeps the record's stored attributes that the new payload lacks.
   */
  async _addObject(descriptor: ObjectDescrip, options: Omit<AddingOptions, 'index'>): Promise<void> {
    // Without a primary key there is no document key, so nothing is stored and the descriptor
    // keeps its objectId.
    if (!descriptor.primaryKey) return;
    const stored = await this._getObjectWithKey(recordKeyOf(descriptor));
    // Completes the descriptor in place, so it must come before the write. Otherwise the new
    // document would replace the stored favorite mark.
    completeFromStored(descriptor, stored.objectId > 0 ? stored : undefined, options);
    await this.#write(descriptor);
  }

  /** Returns the records in the order of the keys, without those that aren't cached. */
  async readAll(keys: readonly string[]): Promise<readonly ObjectDescrip[]> {
    // Promise.all keeps the order of the keys, and a key that occurs twice gives two descriptors.
    // The result can be shorter than the list of keys.
    const records = await Promise.all(keys.map((key) => this._getObjectWithKey(key)));
    return records.filter(({ objectId }) => objectId > 0);
  }

  addObject: Manager['addObject'] = async (descriptor, merge, type) => {
    await this.entries.change(() => this._addObject(descriptor, { merge, type }));
    // #write sets the id during the change, so it can be read only after the await.
    return descriptor.objectId;
  };

  getObject: Manager['getObject'] = ({ objectType = '', primaryKey = '' }) =>
    this._getObjectWithKey(recordKeyOf({ objectType, primaryKey }));

  deleteObject: Manager['deleteObject'] = ({ objectType, primaryKey }) =>
    this.entries.change(async () => {
      // The record may have been stored under another name of its type. Pages that list it needn't
      // be changed, since readAll leaves out keys without a document.
      for (const name of [objectType, ...getTypeAliases(objectType)]) {
        await this.entries.remove(recordKeyOf({ objectType: name, primaryKey }));
      }
    });

  getObjectIdForPrimaryKey: Manager['getObjectIdForPrimaryKey'] = async (objectType, primaryKey) =>
    (await this._getObjectWithKey(recordKeyOf({ objectType, primaryKey }))).objectId || null;

  getSearchedObjects: Manager['getSearchedObjects'] = (keys) =>
    this.readAll(keys.map(({ objectType = '', primaryKey = '' }) => recordKeyOf({ objectType, primaryKey })));

  getObjectsUsingPrimaryKeys: Manager['getObjectsUsingPrimaryKeys'] = (objectType, keys) =>
    this.getSearchedObjects(keys.map((key) => ({ objectType, primaryKey: String(key) })));

  getObjectsUsingObjectTypeAndPrimaryKeys: Manager['getObjectsUsingObjectTypeAndPrimaryKeys'] = (items = []) =>
    this.getSearchedObjects(
      items.map(({ EntityName: objectType = '', ObjectId = '' }) => ({ objectType, primaryKey: String(ObjectId) })),
    );

  /**
   * Reads the whole child collection. The parent must be given as text, as storeChildObjects
   * stores it.
   */
  getChildObjectsForParent: Manager['getChildObjectsForParent'] = async (childType, parent) =>
    (await this.#readTypes([childType])).filter(({ parentKey }) => parentKey === parent);

  getObjectsWithQuery: Manager['getObjectsWithQuery'] = async ({ objectType, storedAfter }, query) => {
    const type = (await MetadataProvider.getInstance()).findType(objectType);
    const records = await this.#readTypes([objectType]);
    // A record stored exactly at `storedAfter` is left out. With 0 or no time, nothing is filtered
    // by age.
    const selected = storedAfter ? records.filter(({ timestamp }) => timestamp > storedAfter) : records;
    // Conditions can't be tested without the type's definition, so an unknown type gives no
    // records instead of unfiltered ones.
    return type ? filterByQuery(selected, query, type) : [];
  };

  findByText: Manager['findByText'] = async ({ text, limit, resources = [], query, sort = [] }) => {
    // An empty list of resources searches the records of every type.
    const found = await this.#findText(await this.#readTypes(resources), text);
    const [resource = '', ...others] = resources;
    const type = (await MetadataProvider.getInstance()).findType(resource);
    // Conditions and sorting need one definition, so they apply only if exactly one resource is
    // given and its type is known. Otherwise they are ignored and the text matches are returned.
    const canUseQuery = query && type && others.length === 0;
    const matching = canUseQuery ? filterByQuery(found, query, type) : found;
    const [{ attribute = undefined, direction = '' } = {}] = sort;
    // Only the first sort attribute counts. Without one, the order by score from #findText
    // remains, since filtering doesn't change it.
    const sorted = canUseQuery && attribute ? sortRecords(matching, [{ attribute, direction }], type) : matching;
    // The total is counted before the cut: 35 matches with a limit of 10 give 10 records and a
    // total of 35. A limit of 0 means 20.
    return { records: sorted.slice(0, limit || 20), total: sorted.length };
  };

  getUserMarkedFavorites: Manager['getUserMarkedFavorites'] = async (objectTypes, searchText) => {
    // An empty list means no types here, but #readTypes would take it as all types. Leaving the
    // argument out does mean all.
    if (objectTypes?.length === 0) return [];
    const marked = (await this.#readTypes(objectTypes)).filter((record) => record.getFavouriteFlag());
    return searchText ? this.#findText(marked, searchText) : marked;
  };

  setUserFavoriteValue: Manager['setUserFavoriteValue'] = (objectType, key, value) =>
    this.entries.change(async () => {
      const documentKey = recordKeyOf({ objectType, primaryKey: String(key) });
      const entry = await this.entries.read<RecordEntry>(documentKey);
      const is_favourite = getFavoriteFieldValueFromPayload({ value }, 'value') ?? 'n';
      // Writes the entry back directly, so that its other columns, including the timestamp, stay
      // as they are. A record that isn't cached is not created for the mark.
      if (entry) await this.entries.write(documentKey, { ...entry, is_favourite });
    });

  /** Without types, returns all records. */
  async #readTypes(types: readonly string[] = []): Promise<readonly ObjectDescrip[]> {
    // The final slash keeps types apart: 'obj/deals/' doesn't match a child collection under
    // 'obj/deals.'.
    const prefixes = types.length > 0 ? types.map((type) => `obj/${type}/`) : ['obj/'];
    const lists = await Promise.all(prefixes.map((prefix) => this.entries.list<RecordEntry>(prefix)));
    return lists.flat().map(([, entry]) => toRecord(entry));
  }

  /** Returns the best matches first. */
  async #findText(records: readonly ObjectDescrip[], text: string): Promise<readonly ObjectDescrip[]> {
    const provider = await MetadataProvider.getInstance();
    const words = toSearchWords(text);
    const scores = records.map((record) => {
      const attributes = provider.findType(record.objectType)?.getSearchAttribues() ?? [];
      const texts = attributes.map((name) => record.payload?.[name]);
      // Without search words, each record whose type has search attributes scores 1, so an empty
      // search returns all of those. Records of an unknown type then score 0 and drop out.
      return { record, score: words.length > 0 ? matchText(texts, words) : Number(texts.length > 0) };
    });
    // The sort is stable, so records with equal scores stay in the order in which they were read.
    const found = scores.filter(({ score }) => score > 0).sort((one, other) => other.score - one.score);
    return found.map(({ record }) => record);
  }

  async #write(descriptor: ObjectDescrip): Promise<void> {
    const { objectType, primaryKey } = descriptor;
    await this.entries.write<RecordEntry>(recordKeyOf(descriptor), {
      ...toStoredColumns(descriptor),
      obj_type: objectType,
      pri_key: primaryKey,
      obj_id: primaryKey,
    });
    // Set after the write, so a failed write leaves the descriptor's id as it was.
    descriptor.objectId = toObjectId(primaryKey);
  }
}
