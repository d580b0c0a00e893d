const tag = /&lt;(\/?)(b|i|table|tr|td|br)(?=[\s/&])[^&]*&gt;/g;

/**
 * Returns the markup of a text that may contain a few simple tags. Removes their attributes, and escapes everything
 * else.
 */
export function tooltipMarkup(text: string): string {
  return text
    .replace(/&(?!(lt|gt|amp|quot|#\d+);)/g, '&amp;')
    .replace(/<|&#60;/g, '&lt;')
    .replace(/>|&#62;/g, '&gt;')
    .replace(/\n|\\n|&#92;n/g, '<br>')
    .replace(tag, '<$1$2>');
}
