const names = (list: string): ReadonlySet<string> => new Set(list.split(' '));

const allowedElements = names(
  'a abbr b bdi bdo blockquote br caption cite code col colgroup dd del div dl dt em figcaption figure h1 h2 h3 h4 h5 h6 hr i img ins kbd li mark ol p pre q s samp small span strong sub sup table tbody td tfoot th thead time tr tt u ul var wbr',
);
const allowedAttributes = names('alt colspan dir href lang rowspan src start');

/**
 * A comment, an element whose text is not for reading, or a tag. Without a limit, each "<" of a long text would be followed
 * to its end, which takes minutes.
 */
const markupParts =
  /<!--[\s\S]*?(?:-->|$)|<(script|style|title|template|noscript|iframe|object|svg|math|select|textarea)\b[\s\S]*?(?:<\/\1\s*>|$)|<(?<end>\/?)(?<name>[a-z][^\s/>]*)(?<attributes>(?:"[^"]*"|'[^']*'|[^'">]){0,1000})>/gi;
const attributeParts = /([^\s"'=/>]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g;

const escapeText = (text: string) => text.replaceAll('<', '&lt;');

function plainAttributes(source: string): string {
  let kept = '';
  for (const [, name = '', ...values] of source.matchAll(attributeParts)) {
    const value = values.find((each) => each !== undefined);
    if (value === undefined || !allowedAttributes.has(name.toLowerCase())) continue;
    kept += ` ${name.toLowerCase()}="${escapeText(value).replaceAll('"', '&quot;')}"`;
  }
  return kept;
}

/**
 * Leaves text, lists, tables, links and pictures of markup. It works on the text, since a browser reports a style to the
 * content policy as soon as it parses it, wherever that is.
 */
export function toPlainMarkup(markup: string): string {
  let plain = '';
  let read = 0;
  for (const match of markup.matchAll(markupParts)) {
    plain += escapeText(markup.slice(read, match.index));
    read = match.index + match[0].length;
    const { end = '', name = '', attributes = '' } = match.groups ?? {};
    if (!allowedElements.has(name.toLowerCase())) continue;
    plain += `<${end}${name.toLowerCase()}${end ? '' : plainAttributes(attributes)}>`;
  }
  return plain + escapeText(markup.slice(read));
}
