import { isLocalPrimaryKey } from './keys.ts';
import { isChildCollection, type QueryValues, type RecordValues } from './values.ts';

/** The parts of a fetch request that provide parameter values. */
export interface QueryRequest {
  /** The record whose related records are requested. */
  readonly row?: HasValues | undefined;
  readonly query?: {
    readonly params?: QueryValues | undefined;
    /** Field names by parameter ID. */
    readonly fieldMapping?: Readonly<Record<string, string>> | undefined;
  };
}

interface HasValues {
  readonly currentValues: RecordValues;
}

interface QueryWithParams {
  getParams(): readonly { readonly id: string; readonly value: unknown }[];
}

interface Relationship {
  readonly sourceKey: string;
  readonly targetKey: string;
}

/** Name of the parameter with the text that the user typed. It fills all parameters without a value. */
const searchParam = '$search';
/** Name of the parameter with the key of the requested record. Each type has its own name for the key attribute. */
const keyParam = '$key';

/**
 * Returns values for a query's parameters, from the fields of the request's record or from the request's own
 * parameters.
 */
export function getMappedQueryParams(query: QueryWithParams | undefined, request: QueryRequest): RecordValues {
  const { params = {}, fieldMapping } = request.query ?? {};
  const fields = request.row?.currentValues ?? params;
  const findValue = (id: string, defaultValue: unknown) => {
    if (!fieldMapping) return fields[id];
    const field = fieldMapping[id];
    if (field !== undefined) return fields[field];
    return params[id] || (defaultValue === undefined ? params[searchParam] : undefined) || undefined;
  };
  return collectValues(query, findValue);
}

/** Like `getMappedQueryParams`, but fills missing values with the request's own parameters, or with its search text. */
export function getQueryParams(query: QueryWithParams | undefined, request: QueryRequest): RecordValues {
  const { params = {} } = request.query ?? {};
  const mapped = getMappedQueryParams(query, request);
  return collectValues(
    query,
    (id, defaultValue) => mapped[id] ?? params[id] ?? (defaultValue === undefined ? params[searchParam] : undefined),
  );
}

function collectValues(query: QueryWithParams | undefined, findValue: (id: string, defaultValue: unknown) => unknown) {
  const values: RecordValues = {};
  for (const { id, value: defaultValue } of query?.getParams() ?? []) {
    const value = findValue(id, defaultValue);
    if (value !== undefined) values[id] = value;
  }
  return values;
}

/**
 * Adds the key that finds the related records of a row. A source key such as "collection.attribute" collects the
 * attribute from all items that the server knows. If there are none, the key is removed.
 */
export function addRelationshipKey(params: RecordValues, { sourceKey, targetKey }: Relationship, row: HasValues): void {
  const values = row.currentValues;
  const [collectionName = '', attribute] = sourceKey.split('.');
  if (attribute === undefined) {
    params[targetKey] = values[sourceKey];
    return;
  }
  const collection = values[collectionName];
  const items = isChildCollection(collection) ? collection.items : [];
  const keys = items.map((item) => item[attribute]).filter((key) => key && !isLocalPrimaryKey(key));
  if (keys.length > 0) params[targetKey] = keys.join(',');
  else delete params[targetKey];
}

/** Renames the generic key parameter of a detail request to the name of the primary key. */
export function replaceKeyParam(params: QueryValues, primaryKey: string): QueryValues {
  const { [keyParam]: key, ...others } = params;
  return key === undefined ? params : { ...others, [primaryKey]: key };
}

const fiscalPeriod = 'CURR_NEXT_QTR_FSCL';

/**
 * Replaces the default fiscal period of opportunity queries with one of the normal calendar, for companies without an
 * accounting calendar. Keeps any other period in the request.
 */
export function replaceFiscalPeriod(query: QueryWithParams | undefined, params: RecordValues): void {
  const isFiscal = query?.getParams().some(({ id, value }) => id === 'ClosePeriod' && value === fiscalPeriod);
  if (isFiscal && (params.ClosePeriod || fiscalPeriod) === fiscalPeriod) params.ClosePeriod = 'CURR_NEXT_QTR';
}
