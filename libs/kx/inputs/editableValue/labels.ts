import { _byUpdatedTemplate, CUSTOM_LABEL_ELEMENT_ID } from '../../controls/label/labelledByUtils.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { FieldControl } from './assistedControl.ts';

/** Attribute of a `kx-label`: id of the input that its native label is for. */
const inputIdAttribute = 'data-kx-input-id';

const splitIds = (ids: string) => ids.match(/\S+/g) ?? [];

/** Returns the id for "aria-labelledby". For a `kx-label`, this is the id of the native label inside it. */
function toNamingId(id: string): string {
  const label = document.getElementById(id);
  return label && label.localName !== 'kx-label' ? id : `${id}${CUSTOM_LABEL_ELEMENT_ID}`;
}

/** Converts the ids in "labelled-by" to ids for "aria-labelledby". */
export function _getKxLabelAriaLabelledBy(
  labelledBy: string | null | undefined,
  defaultLabelId?: string | null,
): string | null {
  const ids = splitIds(labelledBy ?? '').map(toNamingId);
  return ids.join(' ') || defaultLabelId || null;
}

export function getLabels(labelledBy: string): readonly HTMLElement[] {
  return splitIds(labelledBy).flatMap((id) => document.getElementById(id) ?? []);
}

/** Returns the text of the labels that "labelled-by" refers to. */
export function getLabelText(labelledBy: string): string {
  return getLabels(labelledBy)
    .map((label) => document.getElementById(`${label.id}${CUSTOM_LABEL_ELEMENT_ID}`) ?? label)
    .map((label) => label.textContent?.trim() ?? '')
    .filter(Boolean)
    .join(' ');
}

/** Connects labels to the input inside a custom element, so that pressing a label focuses the input. */
export function _labelledByUpdatedForInputComp(before: string | null, after: string | null, input: HTMLElement): void {
  const remove = (id: string) => {
    removeIdReference(input, 'aria-labelledby', id);
    const label = document.getElementById(id);
    if (label?.getAttribute(inputIdAttribute) === input.id) label.removeAttribute(inputIdAttribute);
  };
  _byUpdatedTemplate(before, after, remove, (id) => {
    const label = document.getElementById(id);
    if (label?.localName === 'kx-label') label.setAttribute(inputIdAttribute, input.id);
    else addIdReference(input, 'aria-labelledby', id);
  });
}

/** Connects a custom element to its labels. If it has none, its label hint becomes its accessible name. */
export class ControlLabels {
  /** The label hint, while it is the control's accessible name. */
  #nameFromHint: string | undefined;

  constructor(private readonly control: FieldControl) {}

  /** Sets the label hint as the element's accessible name, or removes it. */
  updateNameFromHint(element: HTMLElement): void {
    const name = element.getAttribute('aria-label');
    const isNameFromHint = name !== null && name === this.#nameFromHint;
    if (this.#shouldUseHint && (name === null || isNameFromHint)) {
      this.#nameFromHint = this.control.readText('labelHint');
      element.setAttribute('aria-label', this.#nameFromHint);
    } else if (isNameFromHint) {
      this.#nameFromHint = undefined;
      element.removeAttribute('aria-label');
    }
  }

  /** Marks the labels as belonging to this control. */
  markLabels(before: string | null, after: string | null): void {
    const name = `${this.control._GetDefaultStyleClass()}-label`;
    const remove = (id: string) => document.getElementById(id)?.classList.remove(name, 'kx-read-only');
    _byUpdatedTemplate(before, after, remove, (id) => document.getElementById(id)?.classList.add(name));
    this.updateReadonly();
  }

  updateReadonly(): void {
    const { control } = this;
    if (control._getRootElement().hasAttribute('data-kx-internal')) return;
    const isReadonly = control.readOption('readOnly') === true;
    for (const label of getLabels(control.readText('labelledBy'))) label.classList.toggle('kx-read-only', isReadonly);
  }

  get #shouldUseHint(): boolean {
    const { control } = this;
    return (
      !control.readText('labelledBy') &&
      control.readText('labelHint') !== '' &&
      control.readText('labelEdge') === 'none' &&
      !control._getRootElement().hasAttribute('aria-labelledby')
    );
  }
}
