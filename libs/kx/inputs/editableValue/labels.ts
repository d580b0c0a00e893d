import { _byUpdatedTemplate, CUSTOM_LABEL_ELEMENT_ID } from '../../controls/label/labelledByUtils.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';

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
