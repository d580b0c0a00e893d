import type { ViewModelContext } from 'kxs/kxcomposite';
import { type Observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { say } from '../../../../i18n/forms.ts';
import type { FormField } from '../../../../layout/layoutField.ts';
import { raise } from '../elementEvents.ts';
import type { FormFieldGroup } from './formFieldGroup.ts';
import frameView from './frame.html?raw';

/** Whether the form accepts what stands in an input, and what it says otherwise. */
export interface InputState {
  readonly valid: ReadonlyObservable<boolean>;
  readonly touched: Observable<boolean>;
  readonly invalidMessage: ReadonlyObservable<string>;
}

export interface FormInputProperties {
  readonly item: FormField | FormFieldGroup;
}

/** What most inputs are given. */
export interface FieldProperties {
  readonly item: FormField;
}

/** What a control tells of a new value or a new text. */
export type ControlEvent<Value = unknown> = CustomEvent<{
  readonly value: Value;
  readonly previousValue: unknown;
  readonly updatedFrom: 'external' | 'internal';
  /** Only there when the user did it. */
  readonly originalEvent?: Event;
}>;

export interface ValueChangeDetail {
  readonly name: string;
  readonly value: unknown;
  readonly previousValue?: unknown;
  /** Absent means true. */
  readonly userActionUpdate?: boolean;
  /** The entry of a list that the value was chosen from. */
  readonly rowValue?: unknown;
}

/** Puts the frame that all inputs share around the view of a control. The view model has to be a `FormInput`. */
export const inFrame = (control: string): string => frameView.replace('<!-- control -->', () => control);

/** An input of a form. It shows how its field stands, and tells the form of new values. */
export abstract class FormInput<Properties extends FormInputProperties = FieldProperties> {
  readonly translate = say;

  constructor(protected readonly context: ViewModelContext<Properties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get item(): Properties['item'] {
    return this.context.properties.item;
  }

  get state(): InputState {
    return 'props' in this.item ? this.item.props : this.item;
  }

  get isMandatory(): boolean {
    return 'mandatory' in this.item && unwrap(this.item.mandatory);
  }

  /** Where the frame says what is wrong. Controls take it as `described-by`. */
  get noteId(): string {
    return `${this.context.uniqueId}-note`;
  }

  /** Some countries have no flag. Their code stands beside it anyway. */
  showFlag({ type, target }: Event): void {
    if (target instanceof HTMLElement) target.hidden = type === 'error';
  }

  /**
   * Tells the form of a new value. Only the user's own changes mark the field as touched: until then, it takes whatever
   * newer value the server has.
   */
  protected raiseValueChange(detail: ValueChangeDetail & { readonly userActionUpdate: boolean }): void {
    if (detail.userActionUpdate) this.state.touched.value = true;
    raise(this.context.element, 'valueChange', detail);
  }
}

export const isByUser = ({ detail }: ControlEvent): boolean => Boolean(detail.originalEvent);
