import type { ViewModelContext } from 'kxs/kxcomposite';
import { type Observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { say } from '../../../../i18n/forms.ts';
import type { FormField } from '../../../../layout/layoutField.ts';
import { emitEvent } from '../elementEvents.ts';
import type { FormFieldGroup } from './formFieldGroup.ts';
import frameView from './frame.html?raw';

/** Whether the form accepts the content of an input, and the error message if it doesn't. */
export interface InputState {
  readonly valid: ReadonlyObservable<boolean>;
  readonly touched: Observable<boolean>;
  readonly invalidMessage: ReadonlyObservable<string>;
}

export interface FormInputProperties {
  readonly item: FormField | FormFieldGroup;
}

/** Properties of most inputs. */
export interface FieldProperties {
  readonly item: FormField;
}

/** Event that a control emits for a new value or a new text. */
export type ControlEvent<Value = unknown> = CustomEvent<{
  readonly value: Value;
  readonly previousValue: unknown;
  readonly updatedFrom: 'external' | 'internal';
  /** Only set if the user made the change. */
  readonly originalEvent?: Event;
}>;

export interface ValueChangeDetail {
  readonly name: string;
  readonly value: unknown;
  readonly previousValue?: unknown;
  /** Undefined means true. */
  readonly userActionUpdate?: boolean;
  /** True if the user has typed an end such as "6.30", which can also mean 12 hours earlier or later. */
  readonly isHalfOpen?: boolean;
  /** True if the user has typed an end together with its day. */
  readonly hasDay?: boolean;
  /** The list entry from which the value was chosen. */
  readonly rowValue?: unknown;
  /** True if the user has typed the name of that entry instead of choosing it. */
  readonly isTyped?: boolean;
}

/**
 * Wraps the view of a control in a frame with the error message, and with a note if the field is required. The view
 * model must be a `FormInput`.
 */
export const wrapInInputFrame = (control: string): string => frameView.replace('<!-- control -->', () => control);

/** Base class of a form's inputs. Shows the state of a field, and reports new values to the form. */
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

  /** Id of the element in which the frame shows errors. Controls use it as `described-by`. */
  get noteId(): string {
    return `${this.context.uniqueId}-note`;
  }

  /** Shows a flag if its image has loaded. Without an image, only the country's code is visible. */
  showFlag({ type, target }: Event): void {
    if (target instanceof HTMLElement) target.hidden = type === 'error';
  }

  /**
   * Reports a new value to the form. Only the user's own changes mark the field as touched. As long as it's untouched,
   * newer values from the server replace its value.
   */
  protected raiseValueChange(detail: ValueChangeDetail & { readonly userActionUpdate: boolean }): void {
    if (detail.userActionUpdate) this.state.touched.value = true;
    emitEvent(this.context.element, 'valueChange', detail);
  }
}

export const isByUser = ({ detail }: ControlEvent): boolean => Boolean(detail.originalEvent);
