const toNameSet = (list: string): ReadonlySet<string> => new Set(list.split(' '));

const allowedElements = toNameSet(
  'a abbr b bdi bdo blockquote br caption cite code col colgroup dd del div dl dt em figcaption figure h1 h2 h3 h4 h5 h6 hr i img ins kbd li mark ol p pre q s samp small span strong sub sup table tbody td tfoot th thead time tr tt u ul var wbr',
);
/**
 * HTML elements whose tags are removed, while their content stays. They have to be listed, since an unknown name in
 * angle brackets may be text.
 */
const removedElements = toNameSet(
  'acronym address applet area article aside audio base basefont big body button canvas center data datalist details dialog dir embed fieldset font footer form frame frameset head header hgroup html input label legend link main map marquee menu meta meter nav nobr noframes optgroup option output param picture progress rp rt ruby search section slot source strike summary track tt video',
);
const allowedAttributes = toNameSet('alt colspan dir href lang rowspan src start');

/**
 * Matches a comment, an element whose content isn't for readers, or a tag. Without the limit of 1000, the search would
 * continue from each "<" to the end of a long text, which takes minutes.
 */
const markupParts =
  /<!--[\s\S]*?(?:-->|$)|<(script|style|title|template|noscript|iframe|object|svg|math|select|textarea)\b[\s\S]*?(?:<\/\1\s*>|$)|<(?<end>\/?)(?<name>[a-z][^\s/>]*)(?<attributes>(?:"[^"]*"|'[^']*'|[^'">]){0,1000})>/gi;
const attributeParts = /([^\s"'=/>]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g;

const escapeText = (text: string) => text.replaceAll('<', '&lt;');

function plainAttributes(source: string): string {
  let attributes = '';
  for (const [, name = '', ...values] of source.matchAll(attributeParts)) {
    const value = values.find((each) => each !== undefined);
    if (value === undefined || !allowedAttributes.has(name.toLowerCase())) continue;
    attributes += ` ${name.toLowerCase()}="${escapeText(value).replaceAll('"', '&quot;')}"`;
  }
  return attributes;
}

/**
 * Returns a function that distinguishes elements from text in angle brackets, such as "<ok>" or "<https://a.ie/>".
 * Office programs write markup with elements of their own, which are recognized by their closing tags.
 */
function createElementTest(markup: string): (name: string, tag: string) => boolean {
  const closedNames = new Set(
    Array.from(markup.matchAll(/<\/([^\s/>]{1,50})/g), ([, name = '']) => name.toLowerCase()),
  );
  return (name, tag) =>
    allowedElements.has(name) ||
    removedElements.has(name) ||
    closedNames.has(name) ||
    (/\w$/.test(name) && tag.endsWith('/>'));
}

const lineElements = /<\/?(?:br|hr|p|div|li|ul|ol|tr|h[1-6]|pre|blockquote)\b/i;
const lineEnds = /<br\s*\/?>|<\/(?:p|div|li|tr|h[1-6])>/gi;

/**
 * End of a line that has no element of its own. Editors in browsers write the first line like this, and put all others
 * into elements.
 */
const bareLineEnds =
  /(?<=[^\s>]|<\/(?:a|b|em|font|i|s|span|strong|u)>)\s*(?=<(?:p|div|li|ul|ol|tr|h[1-6]|pre|blockquote)\b)/gi;

/** Adds a line break after each line that readers see. In text without markup, only unifies the line breaks. */
export const breakLines = (markup: string): string =>
  lineElements.test(markup)
    ? markup
        .replace(/\s*\n\s*/g, ' ')
        .replace(lineEnds, '$&\n')
        .replace(bareLineEnds, '\n')
    : markup.replace(/\r\n?/g, '\n');

/**
 * Removes everything from markup except text, lists, tables, links and images. Works on the source text, since browsers
 * report forbidden styles as violations of the content security policy as soon as they parse the markup.
 */
export function toPlainMarkup(markup: string): string {
  const isElement = createElementTest(markup);
  let plain = '';
  let position = 0;
  for (const match of markup.matchAll(markupParts)) {
    plain += escapeText(markup.slice(position, match.index));
    position = match.index + match[0].length;
    const { end = '', name = '', attributes = '' } = match.groups ?? {};
    if (name && !isElement(name.toLowerCase(), match[0])) plain += escapeText(match[0]);
    if (!allowedElements.has(name.toLowerCase())) continue;
    plain += `<${end}${name.toLowerCase()}${end ? '' : plainAttributes(attributes)}>`;
  }
  return plain + escapeText(markup.slice(position));
}

/**
 * Like `toPlainMarkup`, but for markup that is only displayed. If no element begins a new line, line breaks become
 * `<br>`.
 */
export function toReadableMarkup(markup: string): string {
  const plain = toPlainMarkup(markup);
  return lineElements.test(plain) ? plain : plain.trim().replace(/\r\n?|\n/g, '<br>');
}
