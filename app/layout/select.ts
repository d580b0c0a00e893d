import type { LayoutDefinition, ViewDefinition } from './definition.ts';

/** Roles and regions of the user. */
export interface Audience {
  readonly roles: readonly string[];
  readonly regions: readonly string[];
}

/** Whether a list contains one of the user's codes. A missing or empty list is meant for everyone. */
function isMeantFor(list: readonly string[] | undefined, codes: readonly string[]): boolean {
  return !list || list.length === 0 || list.some((code) => codes.includes(code));
}

/** Returns the first layout of a view that is meant for the user, and whose expression is true for the record. */
export function selectLayout(
  views: readonly ViewDefinition[],
  viewType: string,
  { roles, regions }: Audience,
  isExpressionTrue: (expression: string) => boolean = () => false,
): LayoutDefinition | undefined {
  return views
    .find(({ type }) => type === viewType)
    ?.layouts.find(
      ({ active, assignedRoles, assignedRegions, expression }) =>
        active === true &&
        isMeantFor(assignedRoles, roles) &&
        isMeantFor(assignedRegions, [...regions, 'all']) &&
        (!expression || isExpressionTrue(expression)),
    );
}
