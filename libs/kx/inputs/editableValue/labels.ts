import { _byUpdatedTemplate, CUSTOM_LABEL_ELEMENT_ID } from '../../controls/label/labelledByUtils.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { PartedControl } from './assistedControl.ts';

/** On a `kx-label`: the id of the input that its native label shall stand for. */
const inputIdAttribute = 'data-kx-input-id';

const split = (ids: string) => ids.match(/\S+/g) ?? [];

/** The id of the native label inside a `kx-label`; any other element of the page names a control by itself. */
function toNamingId(id: string): string {
  const label = document.getElementById(id);
  return label && label.localName !== 'kx-label' ? id : `${id}${CUSTOM_LABEL_ELEMENT_ID}`;
}

/** What the labels of a "labelled-by" are called in "aria-labelledby". */
export function _getKxLabelAriaLabelledBy(
  labelledBy: string | null | undefined,
  defaultLabelId?: string | null,
): string | null {
  const ids = split(labelledBy ?? '').map(toNamingId);
  return ids.join(' ') || defaultLabelId || null;
}

export function getLabels(labelledBy: string): readonly HTMLElement[] {
  return split(labelledBy).flatMap((id) => document.getElementById(id) ?? []);
}

/** What the labels of a "labelled-by" say. */
export function getLabelText(labelledBy: string): string {
  return getLabels(labelledBy)
    .map((label) => document.getElementById(`${label.id}${CUSTOM_LABEL_ELEMENT_ID}`) ?? label)
    .map((label) => label.textContent?.trim() ?? '')
    .filter(Boolean)
    .join(' ');
}

/** Has the labels of an element stand for the input inside it, so that a press on one leads there. */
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

/** Ties a custom element to the labels that its page names, and lets its label hint name it where nothing else does. */
export class ControlNames {
  /** The label hint, while the control is named by it. */
  #ownName: string | undefined;

  constructor(private readonly control: PartedControl) {}

  /** Names the element by the label hint, or no longer. */
  followHint(element: HTMLElement): void {
    const name = element.getAttribute('aria-label');
    const isOurs = name !== null && name === this.#ownName;
    if (this.#isNamedByHint && (name === null || isOurs)) {
      this.#ownName = this.control.readText('labelHint');
      element.setAttribute('aria-label', this.#ownName);
    } else if (isOurs) {
      this.#ownName = undefined;
      element.removeAttribute('aria-label');
    }
  }

  /** Marks the labels as those of this control. */
  followLabels(before: string | null, after: string | null): void {
    const name = `${this.control._GetDefaultStyleClass()}-label`;
    const remove = (id: string) => document.getElementById(id)?.classList.remove(name, 'kx-read-only');
    _byUpdatedTemplate(before, after, remove, (id) => document.getElementById(id)?.classList.add(name));
    this.followReadonly();
  }

  followReadonly(): void {
    const { control } = this;
    if (control._getRootElement().hasAttribute('data-kx-internal')) return;
    const isReadonly = control.readOption('readOnly') === true;
    for (const label of getLabels(control.readText('labelledBy'))) label.classList.toggle('kx-read-only', isReadonly);
  }

  get #isNamedByHint(): boolean {
    const { control } = this;
    return (
      !control.readText('labelledBy') &&
      control.readText('labelHint') !== '' &&
      control.readText('labelEdge') === 'none' &&
      !control._getRootElement().hasAttribute('aria-labelledby')
    );
  }
}
