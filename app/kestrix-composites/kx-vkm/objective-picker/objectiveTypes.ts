import type { FilledField } from '../../../layout/layoutField.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';

/** The places hold its free text, whether it is completed, and its code. */
export type Objective = Pick<TemplateItem, 'primaryItem' | 'secondaryItem' | 'tertiaryItem' | 'itemKey'>;

export interface ObjectivePickerProperties {
  items?: readonly Objective[] | undefined;
  /** Objectives are chosen and written, rather than ticked off. Read once. */
  isEdit?: boolean | undefined;
  stripTitle?: { readonly label?: string | undefined } | undefined;
  /** Whose list of values holds the codes. The host fetches that list. Read once. */
  objectName: string;
}

export interface ObjectiveAddDetail {
  readonly newObjectiveText: string;
  /** None for an objective in the user's own words. */
  readonly newObjectiveCode?: unknown;
}

export interface ObjectiveDeleteDetail {
  /** Where there is no key of a row: the attribute by which the host finds it, and its value. */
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
