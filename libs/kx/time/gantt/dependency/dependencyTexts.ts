/*
 * Builds the accessible text of a dependency: the application's own text wins, and otherwise a
 * translated pattern is filled with the kind of dependency and the ids of both tasks.
 */
import { Displayable } from '../../../plx/scene/displayable.ts';
import { ResourceUtils } from '../../../plx/util/resourceUtils.ts';
import type { Gantt } from '../gantt.ts';
import type { DependencyLayoutObject } from '../layout/layoutObjects.ts';

/** Describes a dependency for screen readers. */
export function getDependencyText(gantt: Gantt, { data, type }: DependencyLayoutObject): string {
  const { translations = {} } = gantt.getOptions();
  const customText = Displayable.resolveShortDesc(data.shortDesc, () => ({ data, itemData: data._itemData ?? null }));
  // An empty custom text counts as none.
  if (customText) return customText;
  // Type `finishStart` reads the key `finishStartDependencyAriaDesc`.
  const kind = translations[`${type}DependencyAriaDesc`];
  const { predecessorTaskId, successorTaskId } = data;
  return ResourceUtils.format(translations.accessibleDependencyInfo, [kind, predecessorTaskId, successorTaskId]) ?? '';
}
