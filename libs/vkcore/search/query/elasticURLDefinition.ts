/*
 * Builds the body of a search for records of a shape from the shape's queries, the caller's values
 * and parameters, and a sort order. getElasticPayload drives the work: it resolves the entity,
 * creates the criteria, adds the kind of activity for an alias, and then adds sorting, relevance
 * and keywords. Criteria and sort entries start with the application's attribute names and pass
 * through #translate, which gets the service's field names. getSortPayload also records the
 * untranslated order in sortCriteria, so getSortCriteria has a result only after a sort order was
 * resolved.
 */
import { Constants } from '../../constants/index.ts';
import { isAccountingCalendarSetUp } from '../../definition/requestQueries.ts';
import { getActivityFunctionCodeForAlias, getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { QueryParam, QueryParamValues } from '../../model/queryParam.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { QueryValues } from '../../util/values.ts';
import {
  type CriteriaGroup,
  type Criterion,
  type FieldCriterion,
  getConditions,
  isGroup,
  isRelevance,
  relevance,
  type SortEntry,
} from './criteria.ts';
import { FieldTranslation } from './fieldTranslation.ts';
import { toSearchOperator } from './operators.ts';
import { toCriterion } from './paramCriterion.ts';
import { searchMetadata } from './searchMetadata.ts';

/**
 * Body of a search in one entity. Its text is also the key of the stored response, so the order of members must not
 * change.
 */
export interface ElasticPayload {
  readonly fields?: readonly string[];
  readonly q?: Criterion;
  readonly entity: string;
  readonly sort?: readonly SortEntry[];
  /**
   * Present only together with keywords.
   */
  readonly keywordsFields?: readonly string[];
  readonly limit: number;
  /**
   * Left out when it is 0, but written when it is -1, the constructor's default.
   */
  readonly offset?: number;
  readonly keywords?: string;
}

/**
 * The application's name for the attribute that tells tasks from appointments. It is translated
 * like any other before it enters the body.
 */
const activityKind = 'ActivityFunctionCode';

/** A request to the search service for records of a shape. */
export class ElasticURLDefinition {
  fwkVersion: number = Constants.DEFAULT_FWK_VERSION;
  /** Sort order of the last request, with the application's attribute names. */
  sortCriteria: readonly SortEntry[] | undefined;

  constructor(
    readonly shapeType: ShapedTypeDefinition,
    readonly payload?: unknown,
    readonly queryNames: readonly string[] = ['default'],
    readonly offset = -1,
    readonly limit = 20,
    /** Name of one of the shape's sort orders. */
    readonly orderBy = '',
    readonly queryValues: QueryValues | undefined = undefined,
    readonly dynamicParams: readonly QueryParam[] | undefined = undefined,
    /** Overrides the sort order that `orderBy` refers to. */
    readonly dynamicSort: readonly SortEntry[] | undefined = undefined,
    readonly userRelevantSearch = false,
  ) {}

  static getElasticOperator(name: string | undefined): string | undefined {
    return toSearchOperator(name);
  }

  getQueryNames(): readonly string[] {
    return this.queryNames;
  }

  getOffset(): number {
    return this.offset;
  }

  getLimit(): number {
    return this.limit;
  }

  getOrderBy(): string {
    return this.orderBy;
  }

  getQueryValues(): QueryValues | undefined {
    return this.queryValues;
  }

  getFwkVersion(): number {
    return this.fwkVersion;
  }

  setFwkVersion(version: number): void {
    this.fwkVersion = version;
  }

  getSortCriteria(): readonly SortEntry[] | undefined {
    return this.sortCriteria;
  }

  /** Rejects for types and attributes that the search service doesn't know. */
  async getElasticPayload(
    keywords?: string,
    keywordFields?: readonly string[],
    noSort = false,
  ): Promise<ElasticPayload> {
    // Comes first so that an unknown entity rejects before any criteria are created.
    const { entity, fields } = await this.getFieldsPayload();
    const criteria = await this.getQueryPayload();
    const q = entity === 'Activity' ? await this.#limitToAlias(criteria) : criteria;
    // An empty array and undefined differ here. Relevance can still be added to an empty array,
    // whereas undefined, the result of a missing sort order, leaves the body without a sort
    // member.
    const sort = this.#withRelevance(noSort ? [] : await this.getSortPayload());
    // Missing or empty keywords give a falsy value, which the spread below drops. Without explicit
    // keyword fields, the search covers the fields that are returned.
    const keywordsFields = keywords && (keywordFields ? await this.getKeywordsFieldsPayload(keywordFields) : fields);
    return {
      ...(fields && { fields }),
      ...(q && { q }),
      entity,
      ...(sort && { sort }),
      ...(keywordsFields && { keywordsFields }),
      limit: this.limit,
      ...(this.offset !== 0 && { offset: this.offset }),
      ...(keywords && { keywords }),
    };
  }

  async getFieldsPayload(): Promise<{ readonly entity: string; readonly fields: readonly string[] | undefined }> {
    const resource = this.#getRealType();
    // The lookup needs the real type, since an alias such as tasks has no entity of its own.
    const entity = await searchMetadata.current.getEntityName(resource);
    if (!entity) throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `The search service has no entity for ${resource}`);
    return { entity, fields: (await searchMetadata.current.getFields(resource)) ?? undefined };
  }

  async getKeywordsFieldsPayload(attributes: readonly string[]): Promise<readonly string[] | undefined> {
    return (await searchMetadata.current.getKeywordFields(this.#getRealType(), attributes)) ?? undefined;
  }

  async getQueryPayload(
    shape = this.shapeType,
    queryNames = this.queryNames,
    queryValues = this.queryValues,
    userRelevant = this.userRelevantSearch,
  ): Promise<CriteriaGroup | undefined> {
    // Without query names there are no conditions at all, not even from runtime parameters or for
    // relevance to the user.
    if (queryNames.length === 0) return undefined;
    // Keyed by parameter, so the first query with a value for it decides and repeated names add
    // nothing. Insertion order becomes the order of the criteria, and thus part of the body's
    // text.
    const byParam = new Map<string, Criterion | undefined>();
    // A name that the shape doesn't define adds no condition here, but it can still select the
    // kind of account during translation.
    for (const query of queryNames.flatMap((name) => shape.queries.get(name) ?? [])) {
      const values = query.calculateQueryMap(queryValues, this.dynamicParams, shape.typeDefinition.attributes);
      // The query's own parameters come first. A runtime parameter with the same id keeps that
      // place but supplies the operator; if several share the id, the last one counts.
      for (const param of [...query.params, ...(this.dynamicParams ?? [])]) {
        // Tests for presence rather than truth, so that 0 counts as a value.
        if (byParam.has(param.id) || !values.has(param.id)) continue;
        // A value given at runtime comes with its own operator.
        const effectiveParam = this.dynamicParams?.findLast(({ id }) => id === param.id) ?? param;
        byParam.set(param.id, await this.#createCriterion(effectiveParam, values.get(param.id), shape));
      }
    }
    // An empty array as a value has left undefined in the map, which must not reach the
    // translation.
    const criteria = [...byParam.values()].filter((criterion) => criterion !== undefined);
    // Added after the parameters and translated with them, so the service's fields must include
    // this attribute or the request fails.
    if (userRelevant) criteria.push({ op: '$eq', attribute: '_userRelevantItems', value: true });
    if (criteria.length === 0) return undefined;
    return {
      op: '$and',
      criteria: await this.#translate(shape, (names) => criteria.map((each) => names.translateCriterion(each))),
    };
  }

  getCriteriaOptions(param: QueryParam, value: unknown, shape = this.shapeType): FieldCriterion {
    return toCriterion(param, value, shape);
  }

  /** Returns undefined without `orderBy`, even if there is a `dynamicSort`. */
  async getSortPayload(
    shape = this.shapeType,
    orderBy = this.orderBy,
    dynamicSort = this.dynamicSort,
  ): Promise<readonly SortEntry[] | undefined> {
    if (!orderBy) return undefined;
    // An empty dynamicSort counts as none and falls back to the named order.
    const sort = dynamicSort?.length ? dynamicSort : getNamedSort(shape, orderBy);
    if (!sort) return undefined;
    // Stored before the translation, as callers of getSortCriteria expect the application's names.
    this.sortCriteria = sort;
    return this.#translate(shape, (names) => sort.map((entry) => names.translateSort(entry)));
  }

  getQueryPayloadForActivityAlias(): FieldCriterion | undefined {
    const value = getActivityFunctionCodeForAlias(this.shapeType.typeDefinition.resourceName);
    return value ? { attribute: activityKind, op: '$eq', value } : undefined;
  }

  /** Returns the criteria for opportunities that close in a period of the company's accounting calendar. */
  async constructCriteriaForClosePeriod(period: string): Promise<CriteriaGroup | undefined> {
    try {
      const buckets = await searchMetadata.current.getDateBuckets(period);
      // The buckets are alternatives, so one match is enough. Undefined tells #createCriterion
      // that the calendar lacks the period, and it turns that into an error.
      return buckets?.length
        ? { op: '$or', criteria: buckets.map(({ from, to }) => createClosingCriterion(from, to)) }
        : undefined;
    } catch (error) {
      VKCoreLogger.getLogger().error('constructCriteriaForClosePeriod ERROR: ', error);
      throw error;
    }
  }

  /** Returns the criterion for opportunities that close in the current or the next calendar quarter. */
  constructCriteriaBasedOnGregorianCalendar(): FieldCriterion {
    // Ranges from 0 to 2. In February it is 1, so the bounds are now/M-1M and now/M+5M, the starts
    // of January and July. As the end is excluded, that covers exactly the first two quarters.
    const monthsIntoQuarter = new Date().getMonth() % 3;
    return createClosingCriterion(
      monthsIntoQuarter === 0 ? 'now/M' : `now/M-${monthsIntoQuarter}M`,
      `now/M+${6 - monthsIntoQuarter}M`,
    );
  }

  constructCriteriaForGeoLocation(
    condition: { readonly [Name in keyof QueryParamValues]?: QueryParamValues[Name] | undefined },
  ): FieldCriterion {
    // Copies the operator and the attribute as they are. Unlike toCriterion, it doesn't convert
    // the operator.
    const { operator, attribute = '', distance, distanceUnit, latitude, longitude } = condition;
    return { op: operator, attribute, distance, distanceUnit, latitude, longitude };
  }

  #getRealType(shape = this.shapeType): string {
    return getRealTypeOfResource(shape.typeDefinition.resourceName);
  }

  async #createCriterion(
    param: QueryParam,
    value: unknown,
    shape: ShapedTypeDefinition,
  ): Promise<Criterion | undefined> {
    // Parameters in the application definition can omit the operator. They mean equality.
    const criterion = (each: unknown) => {
      const created = toCriterion(param, each, shape);
      return { ...created, op: created.op ?? '$eq' };
    };
    // Several values are alternatives. An empty array gives undefined and thereby no condition,
    // instead of a group without members.
    if (Array.isArray(value)) return value.length > 0 ? { op: '$or', criteria: value.map(criterion) } : undefined;
    // A close period is a name such as "Q", not a date, so for opportunities it has to become a
    // range first.
    if (shape.typeDefinition.resourceName !== 'opportunities' || param.id !== 'ClosePeriod') return criterion(value);
    if (!(await isAccountingCalendarSetUp())) return this.constructCriteriaBasedOnGregorianCalendar();
    const period = await this.constructCriteriaForClosePeriod(String(value));
    // Without this condition, the list would contain opportunities of all periods.
    if (!period) throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `The calendar has no ${value}`);
    return period;
  }

  /** Tasks and appointments share one entity, so a list of either must specify the kind. */
  async #limitToAlias(criteria: CriteriaGroup | undefined): Promise<Criterion | undefined> {
    const alias = this.getQueryPayloadForActivityAlias();
    if (!alias) return criteria;
    // The criteria already contain the service's names, so the kind must be translated before the
    // two can be compared.
    const kind = await this.#translate(this.shapeType, (names) => names.translateCriterion(alias));
    if (!criteria) return kind;
    // A condition on the kind that the query already contains takes precedence, and the alias adds
    // no second one.
    const hasKind = getConditions(criteria).some(
      (each) => !isGroup(each) && !isGroup(kind) && each.attribute === kind.attribute,
    );
    // Copies the group instead of changing it, and puts the kind last. The group's $and makes it
    // apply in addition to the other conditions.
    return hasKind ? criteria : { ...criteria, criteria: [...criteria.criteria, kind] };
  }

  #withRelevance(sort: readonly SortEntry[] | undefined): readonly SortEntry[] | undefined {
    if (!sort || !this.userRelevantSearch || sort.some(({ attribute }) => isRelevance(attribute))) return sort;
    // Comes after the requested entries, so their order takes precedence over relevance.
    return [...sort, { attribute: relevance, direction: 'descending' }];
  }

  async #translate<T>(shape: ShapedTypeDefinition, work: (names: FieldTranslation) => T): Promise<T> {
    try {
      const names = await searchMetadata.current.getFieldNames(this.#getRealType(shape));
      // Runs inside the try block, so that a missing field is logged like a failed lookup before
      // the error reaches the caller.
      return work(new FieldTranslation(names, this.queryNames));
    } catch (error) {
      VKCoreLogger.getLogger().error('prepareSortCriteriaForElastic ERROR: ', error);
      throw error;
    }
  }
}

function createClosingCriterion(value1: string, value2: string): FieldCriterion {
  // The attribute has the application's name here. getQueryPayload translates it along with the
  // other criteria.
  return { op: '$wi', attribute: 'EffectiveDate', value1, value2 };
}

function getNamedSort(shape: ShapedTypeDefinition, name: string): readonly SortEntry[] | undefined {
  const order = shape.orderBy.get(name);
  // An undefined order, or one whose column isn't an attribute of the type, results in no sorting
  // instead of an error.
  if (!order || !shape.typeDefinition.attributes.has(order.columnName)) return undefined;
  // Any value other than "desc", including a missing one, means ascending.
  return [{ attribute: order.columnName, direction: order.sortOrder === 'desc' ? 'descending' : 'ascending' }];
}
