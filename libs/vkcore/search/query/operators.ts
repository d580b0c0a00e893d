/** Maps each of an operator's names to the operator. */
const toOperatorMap = (names: Readonly<Record<string, readonly string[]>>): ReadonlyMap<string, string> =>
  new Map(Object.entries(names).flatMap(([operator, each]) => each.map((name) => [name, operator])));

const searchOperators = toOperatorMap({
  $eq: ['equals', 'eq'],
  $in: ['in'],
  $ne: ['notequals', 'ne'],
  $gt: ['gt'],
  $ge: ['gte', 'ge'],
  $lt: ['lt'],
  $le: ['lte', 'le'],
  $sw: ['startswith', 'sw'],
  $co: ['contains', 'co'],
  $wi: ['between', 'wi'],
  $all: ['all'],
  $geod: ['geod'],
  $npr: ['npr'],
});

const graphQLOperators = toOperatorMap({
  NEQ: ['$ne', 'neq', 'NEQ', 'notequals'],
  GT: ['$gt', 'gt', 'GT'],
  GTE: ['$ge', 'gte', 'GTE'],
  LT: ['$lt', 'lt', 'LT'],
  LTE: ['$le', 'lte', 'LTE'],
  STARTSWITH: ['$sw', 'startswith', 'STARTSWITH'],
  CONTAINS: ['$co', 'all', 'contains', 'CONTAINS'],
  ENDSWITH: ['$ew', 'endswith', 'ENDSWITH'],
  IN: ['$in', 'in', 'IN'],
  BETWEEN: ['$wi', 'between', 'BETWEEN'],
});

const localOperators = toOperatorMap({
  in: ['$in'],
  notequals: ['$ne'],
  gt: ['$gt'],
  gte: ['$ge'],
  lt: ['$lt'],
  lte: ['$le'],
  startswith: ['$sw'],
  contains: ['$co'],
  geod: ['$geod'],
});

/** Converts an operator of the search service to one for queries on the device. */
export function toLocalOperator(operator: string | undefined): string | null {
  return operator ? (localOperators.get(operator) ?? 'equals') : null;
}

const findSearchOperator = (name: string) => searchOperators.get(name.replace(/^\$/, '').toLowerCase());

/** Converts an operator of the application or a saved search to one of the search service. Defaults to equality. */
export function toSearchOperator(name: string | undefined): string | undefined {
  return name ? (findSearchOperator(name) ?? '$eq') : undefined;
}

/** Whether the search service supports the operator. It can't match patterns or missing values. */
export const isSearchOperator = (name: string | undefined): boolean => !name || findSearchOperator(name) !== undefined;

/** Converts an operator to one of GraphQL. Defaults to equality, which is written as ":". */
export function toGraphQLOperator(name: string | undefined): string {
  return graphQLOperators.get(name ?? '') ?? ':';
}
