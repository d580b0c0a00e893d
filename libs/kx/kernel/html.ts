const prefix = 'kx-bind-replace-';

/**
 * Tags that the HTML parser moves or drops in unexpected places, such as a table row inside an element that repeats it.
 * They are parsed under names that the parser doesn't know, and renamed afterwards.
 */
const movedTags = 'table|caption|colgroup|col|thead|tfoot|th|tbody|tr|td|template|p'.split('|');
const movedNames = new Set(movedTags.map((name) => `${prefix}${name}`));
const movedTag = new RegExp(`<(/?)(${movedTags.join('|')})(?=[\\s>])`, 'gi');

const withoutPrefix = (text: string) => text.replaceAll(prefix, '');

function takeAttributes(element: Element, source: Element): void {
  for (const attribute of [...source.attributes]) element.setAttributeNode(source.removeAttributeNode(attribute));
}

function restore(node: Node): void {
  for (const child of [...node.childNodes]) restore(child);
  if (node instanceof CharacterData) {
    if (node.data.includes(prefix)) node.data = withoutPrefix(node.data);
  } else if (node instanceof Element) {
    for (const attribute of node.attributes) {
      if (attribute.value.includes(prefix)) attribute.value = withoutPrefix(attribute.value);
    }
    if (!movedNames.has(node.localName)) return;
    const element = node.ownerDocument.createElement(node.localName.slice(prefix.length));
    takeAttributes(element, node);
    if (element instanceof HTMLTemplateElement) element.content.append(...node.childNodes);
    else if (element.localName !== 'col') element.append(...node.childNodes);
    // A `col` has no end tag. Under its other name, it contained all following nodes, which now move behind it.
    node.replaceWith(element, ...node.childNodes);
  }
}

/**
 * Converts the markup of a view to nodes, without changing or cleaning it. The nodes belong to an inert document, so
 * nothing in them loads before they are inserted, and scripts never run.
 */
function stringToNodeArray(markup: string): Node[] {
  const { content } = document.createElement('template');
  const parser = content.ownerDocument.createElement('div');
  const text = markup.replace(movedTag, `<$1${prefix}$2`);
  parser.innerHTML = text;
  if (text !== markup) restore(parser);
  const nodes = [...parser.childNodes];
  parser.replaceChildren();
  return nodes;
}

/** Returns a copy of a template's content. */
function getTemplateContent(node: Node): Node[] {
  if (!(node instanceof HTMLTemplateElement)) throw new Error(`Invalid template node ${node}`);
  return [document.importNode(node.content, true)];
}

export const HtmlUtils = { stringToNodeArray, getTemplateContent } as const;
