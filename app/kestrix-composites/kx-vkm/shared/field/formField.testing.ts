/*
 * Builds form fields for tests, in a valid, untouched and editable state unless the caller passes
 * something else.
 */
import { observable } from 'kxs/kxobservable';
import type { FormField } from '../../../../layout/layoutField.ts';
import { writeRateLimited } from '../../../../templates/values/liveValue.ts';

/** Creates a field like those that a form gets for a record. */
export function makeField(name: string, value: unknown, more: Partial<FormField> = {}): FormField {
  const props = {
    valid: observable(true),
    touched: observable(false),
    invalidMessage: observable(''),
    unreadable: observable(''),
  };
  // `more` comes after the defaults and so wins over them. Its `props` are merged separately, so a
  // test that passes only `valid` keeps the other three observables.
  return {
    name,
    label: name,
    rawDisplayType: 'text',
    showLabel: true,
    value: writeRateLimited(undefined, value),
    displayType: observable('text'),
    mandatory: observable(false),
    readonly: observable(false),
    hidden: observable(false),
    ...more,
    props: { ...props, ...more.props },
  };
}
