import type { ConverterLike } from 'kxs/kxconverter';
import type { Changeable, FormField } from '../../../layout/layoutField.ts';
import type { FormFieldGroup, ValueChangeDetail } from '../shared/field/index.ts';

export type FormEntry = FormField | FormFieldGroup;

/** Child collection whose items a form edits. */
export interface FormChild {
  readonly label: string;
  readonly count?: Changeable<number>;
}

export interface FormConverters {
  readonly dateConverter?: ConverterLike;
  readonly dateTimeConverter?: ConverterLike;
  readonly currencyConverter?: ConverterLike;
}

export interface InputFormProperties {
  /** Fields in display order. A new list updates the form. An empty list is ignored. */
  readonly items?: readonly FormField[];
  /** True if the form is inside another one. Its fields aren't grouped. */
  readonly isChildForm?: boolean;
  readonly child?: FormChild;
  readonly converter?: FormConverters;
}

/** Event detail for a new value. For the address of a lead's contact, it contains only the name and the value. */
export interface FormItemValueChangeDetail extends ValueChangeDetail {
  /** The form's own `child` property. */
  readonly child?: FormChild | undefined;
  /** Country of a lead's address. Undefined until the form knows it. */
  readonly countryVal?: string | undefined;
  /** Fields of a lead's address, if this form shows the address. Otherwise empty. */
  readonly addressFields?: readonly FormField[];
}
