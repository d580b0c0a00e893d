import type { LayoutDefinition, ViewDefinition } from './definition.ts';

/** Roles and regions of the user. */
export interface Audience {
  readonly roles: readonly string[];
  readonly regions: readonly string[];
}

/** Whether a list contains one of the user's codes. Everyone is admitted if it's missing or empty. */
function admits(list: readonly string[] | undefined, codes: readonly string[]): boolean {
  return !list || list.length === 0 || list.some((code) => codes.includes(code));
}

/** Returns the first layout of a view that matches the user, and the record by its expression. */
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
