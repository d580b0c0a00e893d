/** On the node that stands in for a popup while that is open elsewhere: the popup. */
export const KX_POPUP = Symbol('popup');

/** On a slot node that a component placed: what takes it back, where a renderer would only have it removed. */
export const KX_SLOT_REMOVE = Symbol('remove from slot');

const popupPatched = Symbol('popup parent');
const slotPatched = Symbol('slot parent');

interface Patched {
  [popupPatched]?: true;
  [slotPatched]?: true;
}

interface Marked {
  readonly [KX_POPUP]?: Node;
  readonly [KX_SLOT_REMOVE]?: () => void;
}

/** Lets a renderer find an open popup as the first child, where it rendered it. */
export function patchPopupParent(node: Node & Patched): void {
  if (node[popupPatched]) return;
  node[popupPatched] = true;
  Object.defineProperty(node, 'firstChild', {
    configurable: true,
    get(this: Node): Node | null {
      const child: (Node & Marked) | undefined = this.childNodes[0];
      return child?.[KX_POPUP] ?? child ?? null;
    },
  });
}

/** Lets slot nodes outlive their removal by a renderer. */
export function patchSlotParent(node: Node & Patched): void {
  if (node[slotPatched]) return;
  node[slotPatched] = true;
  const { removeChild } = node;
  Object.defineProperty(node, 'removeChild', {
    configurable: true,
    value(this: Node, child: Node & Marked): Node | undefined {
      const takeBack = child[KX_SLOT_REMOVE];
      if (!takeBack) return removeChild.call(this, child);
      takeBack();
      return undefined;
    },
  });
}
