const inAddress = '[-\\w+&@#/%?=~|!:,.;]*[-\\w+&@#/%=~|]';
/** The last character can't be a sentence's own, such as a full stop. */
const addresses = new RegExp(`\\bhttps?://${inAddress}|(?<![-\\w+&@#/%?=~|!:,.;])www\\.${inAddress}`, 'gi');

function* textsOutsideLinks(root: Node): Generator<Text> {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) =>
    node instanceof HTMLAnchorElement ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  while (walker.nextNode()) if (walker.currentNode instanceof Text) yield walker.currentNode;
}

/** Replaces each address in the texts below a node by what `create` makes of it. Links stay as they are. */
export function replaceAddresses(root: Node, create: (address: string) => Node): void {
  for (const text of [...textsOutsideLinks(root)]) {
    const nodes: (Node | string)[] = [];
    let end = 0;
    for (const { 0: address, index } of text.data.matchAll(addresses)) {
      nodes.push(text.data.slice(end, index), create(address));
      end = index + address.length;
    }
    if (end > 0) text.replaceWith(...nodes, text.data.slice(end));
  }
}
