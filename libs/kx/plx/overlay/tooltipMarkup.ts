const tag = /&lt;(\/?)(b|i|table|tr|td|br)(?=[\s/&])[^&]*&gt;/g;

/** Markup of a text that may hold a few plain tags. They lose their attributes, and everything else is shown as it stands. */
export function tooltipMarkup(text: string): string {
  return text
    .replace(/&(?!(lt|gt|amp|quot|#\d+);)/g, '&amp;')
    .replace(/<|&#60;/g, '&lt;')
    .replace(/>|&#62;/g, '&gt;')
    .replace(/\n|\\n|&#92;n/g, '<br>')
    .replace(tag, '<$1$2>');
}
