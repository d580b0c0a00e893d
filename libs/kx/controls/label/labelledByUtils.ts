import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';

/** Ends the id of the native label inside a `kx-label`, whose own id comes before it. */
export const CUSTOM_LABEL_ELEMENT_ID = '|label';

/** On the label of a set, such as a group of radio buttons: the id of that. */
export const setIdAttribute = 'data-kx-set-id';

/** What form controls are asked. The functions below run as their methods. */
interface LabelledControl {
  _IsCustomElement(): boolean;
  _GetContentElement(): Element;
}

type Ids = string | null | undefined;
type Elements = Iterable<Element>;

const split = (ids: Ids): readonly string[] => ids?.match(/\S+/g) ?? [];

/** Follows a list of ids from one text to the next. */
export function _byUpdatedTemplate(before: Ids, after: Ids, remove: (id: string) => void, add: (id: string) => void) {
  const [old, current] = [split(before), split(after)];
  for (const id of old) if (!current.includes(id)) remove(id);
  for (const id of current) if (!old.includes(id)) add(id);
}

export function _addRemoveAriaBy(elements: Elements, attribute: string, id: string, add: boolean): void {
  const change = add ? addIdReference : removeIdReference;
  for (const element of elements) change(element, attribute, id);
}

export function _addAriaLabelledBy(elements: Elements, id: string): void {
  _addRemoveAriaBy(elements, 'aria-labelledby', id, true);
}

export function _removeAriaLabelledBy(elements: Elements, id: string): void {
  _addRemoveAriaBy(elements, 'aria-labelledby', id, false);
}

/** A label that belongs to a set already stays with that. */
export function _addSetIdOnLabel(labelId: string, setId: string): void {
  const label = document.getElementById(labelId);
  if (label && !label.hasAttribute(setIdAttribute)) label.setAttribute(setIdAttribute, setId);
}

export function _removeSetIdOnLabel(labelId: string): void {
  document.getElementById(labelId)?.removeAttribute(setIdAttribute);
}

/** For a set of controls: names its elements after the `kx-label`s in "labelled-by". */
export function _labelledByUpdatedForSet(
  this: Pick<LabelledControl, '_IsCustomElement'>,
  componentId: string,
  before: Ids,
  after: Ids,
  elements: Elements,
): void {
  if (!this._IsCustomElement()) return;
  const targets = [...elements];
  const remove = (id: string) => {
    _removeAriaLabelledBy(targets, `${id}${CUSTOM_LABEL_ELEMENT_ID}`);
    _removeSetIdOnLabel(id);
  };
  const add = (id: string) => {
    _addAriaLabelledBy(targets, `${id}${CUSTOM_LABEL_ELEMENT_ID}`);
    _addSetIdOnLabel(id, componentId);
  };
  _byUpdatedTemplate(before, after, remove, add);
}

/** Has a control's field described by what "described-by" names. */
export function _describedByUpdated(
  this: Pick<LabelledControl, '_GetContentElement'>,
  before: Ids,
  after: Ids,
  elements: Elements = [this._GetContentElement()],
): void {
  const targets = [...elements];
  const change = (add: boolean) => (id: string) => _addRemoveAriaBy(targets, 'aria-describedby', id, add);
  _byUpdatedTemplate(before, after, change(false), change(true));
}
