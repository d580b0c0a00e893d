import { batch, observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { say } from '../../i18n/attachment.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { makeOwnField, type OwnField } from '../../records/form/ownField.ts';
import { validateField } from '../../records/form/validateField.ts';

const textOf = ({ value }: FormField) => String(value.peek() ?? '').trim();

/** Form fields that describe an attachment. */
export class AttachmentFields {
  readonly title: FormField;
  readonly description: FormField;
  readonly url: FormField;
  /** The visible fields. Includes the URL when the attachment is a link. */
  readonly visibleFields = observable<readonly FormField[]>([]);

  /** Uses the company's own labels for the fields of this child type, if there are any. */
  constructor(type: model.TypeDefinition, childName: string) {
    const make = (name: string, label: string, displayType: OwnField['displayType']) =>
      makeOwnField({ name, label: type.getAttribute(`${childName}.${name}`)?.label || label, displayType });
    this.title = make('Title', say('attachment.TITLE'), 'text');
    this.description = make('Description', say('attachment.DESCRIPTION'), 'multiLineText');
    this.url = make('Url', say('attachment.LINK'), 'url');
    for (const field of [this.title, this.url]) field.mandatory.value = true;
  }

  get values() {
    return { Title: textOf(this.title), Description: textOf(this.description), Url: textOf(this.url) };
  }

  get isEmpty(): boolean {
    return Object.values(this.values).every((text) => text === '');
  }

  show(hasLink: boolean): void {
    batch(() => {
      this.clear();
      this.visibleFields.value = hasLink ? [this.url, this.title, this.description] : [this.title, this.description];
    });
  }

  /** Clears and hides all fields. */
  clear(): void {
    for (const field of [this.title, this.description, this.url]) {
      field.value.value = null;
      field.props.touched.value = false;
      this.#showFault(field, undefined);
    }
    this.visibleFields.value = [];
  }

  change(name: string, value: unknown): void {
    const field = this.visibleFields.peek().find((each) => each.name === name);
    if (!field) return;
    field.value.value = value;
    field.props.touched.value = true;
    this.#validate(field);
  }

  /** Sets the title unless the user has entered one. */
  proposeTitle(title: string): void {
    if (this.title.props.touched.peek() && textOf(this.title)) return;
    this.title.value.value = title;
    this.#validate(this.title);
  }

  /** Validates all visible fields, so that each shows its own error. */
  check(): boolean {
    return this.visibleFields
      .peek()
      .map((field) => this.#validate(field))
      .every(Boolean);
  }

  #validate(field: FormField): boolean {
    const isMissing = field.mandatory.peek() && !textOf(field);
    const fault = isMissing ? 'errorMessages.FIELD_REQUIRED' : validateField(field, { [field.name]: textOf(field) });
    this.#showFault(field, fault);
    return !fault;
  }

  #showFault({ props }: FormField, fault: ReturnType<typeof validateField>): void {
    props.valid.value = !fault;
    props.invalidMessage.value = fault ? say(fault) : '';
  }
}
