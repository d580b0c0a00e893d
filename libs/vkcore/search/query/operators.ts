const byName = (names: Readonly<Record<string, readonly string[]>>): ReadonlyMap<string, string> =>
  new Map(Object.entries(names).flatMap(([operator, each]) => each.map((name) => [name, operator])));

const searchOperators = byName({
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

const graphQLOperators = byName({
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

const localOperators = byName({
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

/** What the device's queries call an operator of the search service. */
export function toLocalOperator(operator: string | undefined): string | null {
  return operator ? (localOperators.get(operator) ?? 'equals') : null;
}

const findSearchOperator = (name: string) => searchOperators.get(name.replace(/^\$/, '').toLowerCase());

/** What the search service calls an operator of the app's or of a saved search. Unknown ones ask for equality. */
export function toSearchOperator(name: string | undefined): string | undefined {
  return name ? (findSearchOperator(name) ?? '$eq') : undefined;
}

/** Whether the search service can compare in this way. It knows neither patterns nor the absence of a value. */
export const isSearchOperator = (name: string | undefined): boolean => !name || findSearchOperator(name) !== undefined;

/** The same for GraphQL, which writes equality as ":". */
export function toGraphQLOperator(name: string | undefined): string {
  return graphQLOperators.get(name ?? '') ?? ':';
}
