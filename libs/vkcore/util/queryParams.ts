import { isLocalPrimaryKey } from './keys.ts';
import { isChildCollection, type QueryValues, type RecordValues } from './values.ts';

/** As much of a fetch request as parameter values come from. */
export interface QueryRequest {
  /** The record that the wanted ones belong to. */
  readonly row?: HasValues | undefined;
  readonly query?: {
    readonly params?: QueryValues | undefined;
    /** From parameter ids to fields. */
    readonly fieldMapping?: Readonly<Record<string, string>> | undefined;
  };
}

interface HasValues {
  getCurrentValues(): RecordValues;
}

interface QueryWithParams {
  getParams(): readonly { readonly id: string; readonly value: unknown }[];
}

interface Relationship {
  readonly sourceKey: string;
  readonly targetKey: string;
}

/** A text typed by the user, for all parameters that have no value. */
const searchParam = '$search';
/** The key of the wanted record, whatever its type calls it. */
const keyParam = '$key';

/** Values of a query's parameters from the fields of the request's record, or from its own parameters. */
export function getMappedQueryParams(query: QueryWithParams | undefined, request: QueryRequest): RecordValues {
  const { params = {}, fieldMapping } = request.query ?? {};
  const fields = request.row?.getCurrentValues() ?? params;
  const findValue = (id: string, defaultValue: unknown) => {
    if (!fieldMapping) return fields[id];
    const field = fieldMapping[id];
    if (field !== undefined) return fields[field];
    return params[id] || (defaultValue === undefined ? params[searchParam] : undefined) || undefined;
  };
  return collect(query, findValue);
}

/** As `getMappedQueryParams`; what is left open takes the request's own parameter, else its search text. */
export function getQueryParams(query: QueryWithParams | undefined, request: QueryRequest): RecordValues {
  const { params = {} } = request.query ?? {};
  const mapped = getMappedQueryParams(query, request);
  return collect(
    query,
    (id, defaultValue) => mapped[id] ?? params[id] ?? (defaultValue === undefined ? params[searchParam] : undefined),
  );
}

function collect(query: QueryWithParams | undefined, findValue: (id: string, defaultValue: unknown) => unknown) {
  const values: RecordValues = {};
  for (const { id, value: defaultValue } of query?.getParams() ?? []) {
    const value = findValue(id, defaultValue);
    if (value !== undefined) values[id] = value;
  }
  return values;
}

/**
 * Adds the key by which a record's related ones are found. "collection.attribute" takes the attribute of all items that
 * the server knows; without any there is no key.
 */
export function addRelationshipKey(params: RecordValues, { sourceKey, targetKey }: Relationship, row: HasValues): void {
  const values = row.getCurrentValues();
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

/** The parameters of a detail request with the record's key under its own name. */
export function replaceKeyParam(params: QueryValues, primaryKey: string): QueryValues {
  const { [keyParam]: key, ...others } = params;
  return key === undefined ? params : { ...others, [primaryKey]: key };
}

const fiscalPeriod = 'CURR_NEXT_QTR_FSCL';

/**
 * Without an accounting calendar the period that a query of opportunities begins with is one of the plain calendar. A period
 * that the request names itself stays.
 */
export function replaceFiscalPeriod(query: QueryWithParams | undefined, params: RecordValues): void {
  const isFiscal = query?.getParams().some(({ id, value }) => id === 'ClosePeriod' && value === fiscalPeriod);
  if (isFiscal && (params.ClosePeriod || fiscalPeriod) === fiscalPeriod) params.ClosePeriod = 'CURR_NEXT_QTR';
}
