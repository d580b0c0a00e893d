import { CUSTOM_LABEL_ELEMENT_ID } from '../../controls/label/labelledByUtils.ts';

const split = (ids: string) => ids.match(/\S+/g) ?? [];

/** The ids of the native labels inside the `kx-label`s of a "labelled-by", for "aria-labelledby". */
export function _getKxLabelAriaLabelledBy(
  labelledBy: string | null | undefined,
  defaultLabelId?: string | null,
): string | null {
  const ids = split(labelledBy ?? '').map((id) => `${id}${CUSTOM_LABEL_ELEMENT_ID}`);
  return ids.join(' ') || defaultLabelId || null;
}

/** What the labels of a "labelled-by" say. */
export function getLabelText(labelledBy: string): string {
  return split(labelledBy)
    .map((id) => document.getElementById(`${id}${CUSTOM_LABEL_ELEMENT_ID}`) ?? document.getElementById(id))
    .map((label) => label?.textContent?.trim() ?? '')
    .filter(Boolean)
    .join(' ');
}
