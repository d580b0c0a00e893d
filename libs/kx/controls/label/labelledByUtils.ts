import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';

/** Suffix for the ID of the native label inside a `kx-label`. The ID of the `kx-label` comes before it. */
export const CUSTOM_LABEL_ELEMENT_ID = '|label';

/** Attribute of labels that belong to a set, such as a group of radio buttons. It contains the ID of the set. */
export const setIdAttribute = 'data-kx-set-id';

/** Methods of form controls that are needed here. The functions below are called as methods of a control. */
interface LabelledControl {
  _IsCustomElement(): boolean;
  _GetContentElement(): Element;
}

type Ids = string | null | undefined;
type Elements = Iterable<Element>;

const split = (ids: Ids): readonly string[] => ids?.match(/\S+/g) ?? [];

/** Calls `remove` and `add` for the differences between two lists of IDs. */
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

/** Does nothing if the label already belongs to a set. */
export function _addSetIdOnLabel(labelId: string, setId: string): void {
  const label = document.getElementById(labelId);
  if (label && !label.hasAttribute(setIdAttribute)) label.setAttribute(setIdAttribute, setId);
}

export function _removeSetIdOnLabel(labelId: string): void {
  document.getElementById(labelId)?.removeAttribute(setIdAttribute);
}

/** Updates the labels of a set's elements after "labelled-by" has changed. */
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

/** Updates the descriptions of a control's field after "described-by" has changed. */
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
