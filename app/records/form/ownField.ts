/*
 * Builds a form field from a plain description, with the state that inputs read and write held in
 * observables.
 */
import { observable, observableArray } from 'kxs/kxobservable';
import type { FormField } from '../../layout/layoutField.ts';

export interface OwnField {
  readonly name: string;
  readonly label: string;
  readonly displayType: 'selectOne' | 'multiLineText' | 'text' | 'url';
  readonly choices?: readonly { readonly LookupCode: string; readonly Meaning: string }[];
}

/** Creates a field that isn't in any layout, for a screen's own input. */
export function makeOwnField({ name, label, displayType, choices = [] }: OwnField): FormField {
  // The field starts empty, optional, editable and visible, and counts as valid and untouched.
  // Without `choices`, `lovData` is an empty list rather than undefined, so text fields have one
  // too.
  return {
    name,
    label,
    rawDisplayType: displayType,
    showLabel: true,
    lovData: observableArray<unknown>(choices),
    value: observable<unknown>(null),
    displayType: observable(displayType),
    mandatory: observable(false),
    readonly: observable(false),
    hidden: observable(false),
    props: {
      valid: observable(true),
      touched: observable(false),
      invalidMessage: observable(''),
      unreadable: observable(''),
    },
  };
}
