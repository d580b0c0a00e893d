import type { Observable } from 'kxs/kxobservable';
import type { FormField } from '../../../../layout/layoutField.ts';

/** Fields with the same group name that share one input, such as the parts of a phone number or of an address. */
export interface FormFieldGroup {
  /** Position in the form. */
  readonly itemIndex: number;
  readonly items: readonly FormField[];
  readonly displayType: Observable<string>;
  readonly valid: Observable<boolean>;
  readonly touched: Observable<boolean>;
  readonly invalidMessage: Observable<string>;
  readonly groupName: string;
}
