import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { Context } from 'kxs/kxcontext';
import { observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/forms.ts';
import type { FormField, FormFieldProps } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';
import type { PictureDetail } from '../input-avatar/index.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { FieldProperties, ValueChangeDetail } from '../shared/field/index.ts';
import type { FormEntry, FormItemValueChangeDetail, InputFormProperties } from './formTypes.ts';
import { groupFields } from './groupFields.ts';
import { inputOf, numberTypeOf } from './inputs.ts';
import { countryFieldName, isLeadAddress, isLeadAddressName, LeadAddress } from './leadAddress.ts';

/** Number of fields to show first, enough to fill the window of a tall phone. */
const firstFieldCount = 14;
/** Time after which the form no longer waits for the browser to draw, in milliseconds. */
const maxFrameDelay = 500;

/** Whether the user is typing a text that would be lost if the form showed these fields. */
function isTypingElsewhere(form: Element, fields: readonly FormField[]): boolean {
  const input = document.activeElement?.closest<HTMLElement & FieldProperties>(
    'kx-vkm-input-text, kx-vkm-input-text-select',
  );
  return input !== null && input !== undefined && form.contains(input) && !fields.includes(input.item);
}

/** Shows a suitable input for each field, and forwards their events. The host stores the values. */
export class InputFormViewModel implements ViewModel<InputFormProperties> {
  readonly entries = observable<readonly FormEntry[]>([]);
  #allEntries: readonly FormEntry[] = [];
  #leadAddress: LeadAddress | undefined;
  #leadCountry: string | undefined;
  #stopFollowing: (() => void) | undefined;
  readonly inputOf = inputOf;
  readonly numberTypeOf = numberTypeOf;
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<InputFormProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  connected(): void {
    this.#layOut();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'items') this.#layOut();
  }

  disconnected(): void {
    this.#endLeadAddress();
  }

  onValueChange({ detail }: CustomEvent<ValueChangeDetail>): void {
    const { element, properties } = this.context;
    const { name, value } = detail;
    const reportChange = (change: FormItemValueChangeDetail) => emitEvent(element, 'formItemValueChange', change);
    const address = this.#leadAddress;
    if (isLeadAddressName(name)) {
      if (name === countryFieldName) this.#leadCountry = isEmpty(value) ? undefined : String(value);
      // A form without a `LeadAddress` is the outer form. It forwards the changes from the address form inside it.
      if (address) address.change(detail);
      else reportChange({ name, value, ...(detail.userActionUpdate === false && { userActionUpdate: false }) });
      return;
    }
    reportChange({
      ...detail,
      child: properties.child,
      countryVal: address?.country ?? this.#leadCountry,
      addressFields: address?.fields.peek() ?? [],
    });
  }

  launchPicker({ detail }: CustomEvent<FormFieldProps>): void {
    emitEvent(this.context.element, 'launchPicker', Object.assign(detail, { mode: 'single' }));
  }

  /** The host adds the picture to the record. */
  childDispatch({ detail }: CustomEvent<PictureDetail>): void {
    emitEvent(this.context.element, 'childDispatch', detail);
  }

  #layOut(): void {
    const { items = [], isChildForm } = this.context.properties;
    if (items.length === 0) return;
    this.#endLeadAddress();
    if (isChildForm && isLeadAddress(items)) {
      this.#showLeadAddress(items);
      return;
    }
    const isFirstLayout = this.#allEntries.length === 0;
    this.#allEntries = isChildForm ? items : groupFields(items, this.#allEntries);
    if (isFirstLayout && this.#allEntries.length > firstFieldCount) void this.#showGradually();
    else this.entries.value = this.#allEntries;
  }

  #showLeadAddress(items: readonly FormField[]): void {
    const { element } = this.context;
    const address = new LeadAddress(items, (name, value) => emitEvent(element, 'formItemValueChange', { name, value }));
    this.#leadAddress = address;
    const show = () => {
      const fields = address.fields.peek();
      if (this.#leadAddress === address && !isTypingElsewhere(element, fields)) this.entries.value = fields;
    };
    // The new focus is only known after the event.
    const showLater = () => setTimeout(show);
    element.addEventListener('focusout', showLater);
    const stopFollowing = address.fields.subscribe(show);
    this.#stopFollowing = () => {
      element.removeEventListener('focusout', showLater);
      stopFollowing();
    };
    show();
  }

  #endLeadAddress(): void {
    this.#stopFollowing?.();
    this.#leadAddress?.end();
    this.#leadAddress = undefined;
  }

  /** Shows the first fields, which fill the window, and adds the others after the browser has drawn. */
  async #showGradually(): Promise<void> {
    const release = Context.getPageContext().getBusyContext().addBusyState({ description: 'laying out a long form' });
    this.entries.value = this.#allEntries.slice(0, firstFieldCount);
    await new Promise((resolve) => {
      requestAnimationFrame(() => setTimeout(resolve));
      // Browsers draw no frames while the app is in the background.
      setTimeout(resolve, maxFrameDelay);
    });
    this.entries.value = this.#allEntries;
    release();
  }
}
