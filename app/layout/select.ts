import type { LayoutDefinition, ViewDefinition } from './definition.ts';

/** Whom a layout is for. */
export interface Audience {
  readonly roles: readonly string[];
  readonly regions: readonly string[];
}

/** A list that is missing or empty leaves nobody out. */
function admits(list: readonly string[] | undefined, codes: readonly string[]): boolean {
  return !list || list.length === 0 || list.some((code) => codes.includes(code));
}

/** The first layout of a view that is for this user and, by its expression, for this record. */
export function selectLayout(
  views: readonly ViewDefinition[],
  viewType: string,
  { roles, regions }: Audience,
  holds: (expression: string) => boolean = () => false,
): LayoutDefinition | undefined {
  return views
    .find(({ type }) => type === viewType)
    ?.layouts.find(
      ({ active, assignedRoles, assignedRegions, expression }) =>
        active === true &&
        admits(assignedRoles, roles) &&
        admits(assignedRegions, [...regions, 'all']) &&
        (!expression || holds(expression)),
    );
}
