/**
 * Prepares a label that may contain markup of tooltips: a line break becomes "; ", bold and italic tags are removed,
 * and other tags are escaped.
 */
function processAriaLabel(text: string): string;
function processAriaLabel(text: string | undefined): string | undefined;
function processAriaLabel(text: string | undefined): string | undefined {
  return text
    ?.replace(/<|&#60;/g, '&lt;')
    .replace(/>|&#62;/g, '&gt;')
    .replace(/&lt;\/?[bi]&gt;/g, '')
    .replace(/\n|&#92;n|&lt;br\/?&gt;/g, '; ');
}

export const AriaUtils = {
  ARIA_LABEL_STATE_DELIMITER: ', ',
  ARIA_LABEL_DESC_DELIMITER: '. ',
  processAriaLabel,
} as const;
