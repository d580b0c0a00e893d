import { LovPrefetcher } from '../actions/lov/lovPrefetcher.ts';
import { Constants } from '../constants/index.ts';
import { LocalDataProvider } from '../data/local/localDataProvider.ts';
import { getShapedDefinition } from '../data/manager/shapeLookup.ts';
import { RemoteDataProvider } from '../data/remote/remoteDataProvider.ts';
import type { RelatedTraversalEntity, TraversalEntity } from '../definition/applicationDefinition.ts';
import { MetadataProvider } from '../definition/metadataProvider.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Query } from '../model/query.ts';
import { isEmptyValue } from '../model/querySet.ts';
import type { Row } from '../model/row.ts';
import { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
import { isLocalPrimaryKey } from '../util/keys.ts';
import type { QueryValues } from '../util/values.ts';
import type { PrimingRun } from './primingRun.ts';
import { type ReportProgress, splitProgress } from './progress.ts';

const { FETCH_LIMIT, DETAIL_VIEW, LIST_VIEW } = Constants;
/**
 * Name of the query and of the sort order in the shapes that `#detailShapeWith` creates. Priming is also called
 * traversal.
 */
const traversal = 'traversal';

/**
 * Number of records whose related records are requested together. This saves requests: a company has thousands of
 * phones, each with hundreds of records.
 */
const parentsPerRequest = 10;

/** Returns each key once, without local keys, which the server can't know. */
const toUniqueServerKeys = (values: readonly unknown[]) => [
  ...new Set(values.filter((value) => !isEmptyValue(value) && !isLocalPrimaryKey(value)).map(String)),
];

interface ReadOptions {
  /** Query values under which to store the answer. Defaults to the requested values. */
  readonly storedValues?: QueryValues;
  readonly limit?: number;
  /** Returns false to reject an answer. It's then not stored, and the result has no rows. */
  accept?(page: CollectionOfRows): boolean;
}

/** Reads complete records of one type from the type's own service, and stores them on the device. */
export class RecordReader {
  private constructor(
    private readonly run: PrimingRun,
    private readonly entity: TraversalEntity,
    private readonly detail: ShapedTypeDefinition,
    private readonly list: ShapedTypeDefinition,
  ) {}

  static async of(run: PrimingRun, entity: TraversalEntity): Promise<RecordReader> {
    run.throwIfOver();
    const type = (await MetadataProvider.getInstance()).findType(entity.name);
    const shapeOf = (id = '', view: string) => type?.shapeTypes.get(id) ?? getShapedDefinition(entity.name, view);
    const detail = await shapeOf(entity.canonicalShapeName, DETAIL_VIEW);
    return new RecordReader(run, entity, detail, await shapeOf(entity.alternateShapeName, LIST_VIEW));
  }

  /** Reads the first page of the type's default list. Stores the list, and the details of each record. */
  readList(reportProgress?: ReportProgress): Promise<readonly Row[]> {
    const { run, detail, list } = this;
    const local = new LocalDataProvider();
    const shape = this.#detailShapeWith(list.queries.get('default'));
    return run.step(async () => {
      const page = await this.#fetch(shape, {});
      const records = page.rows.filter((each) => !isEmptyValue(each.getPrimaryKeyValue()));
      for (const [index, row] of records.entries()) {
        if (run.isOvertaken()) return [];
        const key = { [detail.primaryKey]: row.getPrimaryKeyValue() };
        const answer = Object.assign(new CollectionOfRows(), { rows: [row] });
        await local.storePage({ shape: detail, queryNames: ['default'], queryValues: key }, answer);
        reportProgress?.((index + 1) / records.length);
      }
      if (run.isOvertaken()) return [];
      await local.storePage({ shape: list, queryNames: ['default'], orderBy: this.#order }, page);
      return page.rows;
    });
  }

  /** Sends one request for each page of keys. */
  async readDetails(keys: readonly unknown[]): Promise<readonly Row[]> {
    const { primaryKey } = this.detail;
    const byKeys = new Query({ id: traversal, type: 'qbe', params: [{ id: primaryKey, operator: 'in' }] });
    const remainingKeys = toUniqueServerKeys(keys);
    const rows: Row[] = [];
    // The same keys are hardly ever requested again, and storing an answer for each set of keys would fill the device.
    const storedValues = { [primaryKey]: traversal };
    while (remainingKeys.length > 0) {
      rows.push(
        ...(await this.#read(byKeys, { [primaryKey]: remainingKeys.splice(0, FETCH_LIMIT) }, { storedValues })),
      );
    }
    return rows;
  }

  /** Reads the records that belong to the parents, at all levels. */
  async readRelated(parents: readonly Row[], reportProgress: ReportProgress = () => {}): Promise<void> {
    if (parents.length === 0) return;
    const relatedTypes = this.entity.relatedEntities ?? [];
    const reportPart = splitProgress(
      reportProgress,
      relatedTypes.map(() => 1),
    );
    for (const [index, related] of relatedTypes.entries()) {
      await (await RecordReader.of(this.run, related)).#readFor(parents, related, reportPart[index]);
    }
  }

  /** Reads the lists of values for the fields of a view and its child collections. */
  readListsOfValues(viewType: typeof DETAIL_VIEW | typeof LIST_VIEW = DETAIL_VIEW): Promise<void> {
    const { run } = this;
    const objectName = this.entity.name;
    const enqueue = run.readList.bind(run);
    return run.attempt('Error in traversal fetch lov', () =>
      LovPrefetcher.fetchLovDataForShapeTypeForTraversal(objectName, viewType, { objectName, enqueue }),
    );
  }

  async #readFor(
    parents: readonly Row[],
    { name, parentId, query: id = '' }: RelatedTraversalEntity,
    reportProgress?: ReportProgress,
  ): Promise<void> {
    if (!parentId) throw new Error(`parentId of ----${name}---- is null`);
    const query = this.detail.queries.get(id) ?? this.list.queries.get(id);
    const parameter = query?.params.find(({ value }) => isEmptyValue(value))?.id;
    // Without the parameter, the query would find the same records for every parent.
    if (!query || !parameter) throw new Error(`${name} has no query "${id}" with a parameter`);
    const keys = toUniqueServerKeys(parents.map((row) => row.get(parentId)));
    for (let first = 0; first < keys.length; first += parentsPerRequest) {
      const keyGroup = keys.slice(first, first + parentsPerRequest);
      const sharedRows = query.isQuery() ? await this.#readOfAll(query, parameter, keyGroup) : undefined;
      if (sharedRows) {
        await this.readRelated(sharedRows);
        reportProgress?.((first + keyGroup.length) / keys.length);
        continue;
      }
      for (const [index, key] of keyGroup.entries()) {
        await this.readRelated(await this.#read(query, { [parameter]: key }));
        reportProgress?.((first + index + 1) / keys.length);
      }
    }
    await this.readListsOfValues();
  }

  /**
   * Reads the related records of several parents. If there are more records than one page per parent, returns undefined
   * and stores nothing: the records of one large customer could otherwise take up the space of all others.
   */
  async #readOfAll(query: Query, parameter: string, keys: readonly string[]): Promise<readonly Row[] | undefined> {
    let isComplete = true;
    const accept = ({ hasMore }: CollectionOfRows) => {
      isComplete = !hasMore;
      return isComplete;
    };
    // The answer needs no key of its own, since nobody requests these parents together again.
    const storedValues = { [parameter]: traversal };
    const rows = await this.#read(
      query,
      { [parameter]: keys },
      { storedValues, limit: keys.length * FETCH_LIMIT, accept },
    );
    return isComplete ? rows : undefined;
  }

  #read(
    query: Query,
    values: QueryValues,
    { storedValues = values, limit, accept = () => true }: ReadOptions = {},
  ): Promise<readonly Row[]> {
    const shape = this.#detailShapeWith(query);
    return this.run.step(async () => {
      const page = await this.#fetch(shape, values, limit);
      if (this.run.isOvertaken() || !accept(page)) return [];
      await new LocalDataProvider().storePage(
        { shape, queryNames: [traversal], queryValues: storedValues, orderBy: traversal },
        page,
      );
      return page.rows;
    });
  }

  #fetch(shape: ShapedTypeDefinition, values: QueryValues, limit?: number): Promise<CollectionOfRows> {
    return new RemoteDataProvider().getPage({
      shape,
      queryNames: [traversal],
      queryValues: values,
      orderBy: traversal,
      limit,
    });
  }

  get #order(): string {
    return this.entity.orderBy ?? 'default';
  }

  /** Returns a copy of the detail shape that has only this query. Screens use the original at the same time. */
  #detailShapeWith(query: Query | undefined): ShapedTypeDefinition {
    const { detail, list } = this;
    const order = list.orderBy.get(this.#order) ?? detail.orderBy.get(this.#order);
    return Object.assign(new ShapedTypeDefinition({ id: detail.id, fields: [] }, detail.typeDefinition), detail, {
      queries: new Map(query && [[traversal, query]]),
      orderBy: new Map(order && [[traversal, order]]),
    });
  }
}
