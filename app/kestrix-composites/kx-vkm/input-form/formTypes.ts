import type { ConverterLike } from 'kxs/kxconverter';
import type { Changeable, FormField } from '../../../layout/layoutField.ts';
import type { FormFieldGroup, ValueChangeDetail } from '../shared/field/index.ts';

export type FormEntry = FormField | FormFieldGroup;

/** The child collection whose items a form edits. */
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
  /** In the order in which they are shown. Another list lays the form out again; an empty one leaves it as it is. */
  readonly items?: readonly FormField[];
  /** Inside another form. Each field then stands for itself. */
  readonly isChildForm?: boolean;
  readonly child?: FormChild;
  readonly converter?: FormConverters;
}

/** What a form tells of a new value. Of the address of a lead's contact, only its name and the value. */
export interface FormItemValueChangeDetail extends ValueChangeDetail {
  /** As the form was given it. */
  readonly child?: FormChild | undefined;
  /** The country of a lead's address, once the form knows it. */
  readonly countryVal?: string | undefined;
  /** The fields of a lead's address, as far as this very form shows them. */
  readonly addressFields?: readonly FormField[];
}
