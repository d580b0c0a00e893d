import type { FilledField } from '../../../layout/layoutField.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';

/** The slots contain the objective's free text, whether it's completed, and its code. */
export type Objective = Pick<TemplateItem, 'primaryItem' | 'secondaryItem' | 'tertiaryItem' | 'itemKey'>;

export interface ObjectivePickerProperties {
  items?: readonly Objective[] | undefined;
  /** True if users choose and write objectives, instead of completing them. Read once. */
  isEdit?: boolean | undefined;
  stripTitle?: { readonly label?: string | undefined } | undefined;
  /** Object type whose list of values contains the codes. The host fetches that list. Read once. */
  objectName: string;
}

export interface ObjectiveAddDetail {
  readonly newObjectiveText: string;
  /** Undefined for an objective in the user's own words. */
  readonly newObjectiveCode?: unknown;
}

export interface ObjectiveDeleteDetail {
  /** Key of the row. Without one, the attribute and the value by which the host finds the row. */
  readonly itemKey: FilledField | { readonly name: 'ObjectiveCode' | 'ObjectiveFreefmtText'; readonly value: unknown };
  readonly action: { readonly label: string; readonly name: string; readonly value: string };
  readonly related: ObjectivePickerProperties['stripTitle'];
}

export interface ToggleObjectiveDetail {
  readonly itemKey: FilledField | undefined;
}

export interface ObjectiveEditDetail extends ToggleObjectiveDetail {
  readonly newText: string;
}
