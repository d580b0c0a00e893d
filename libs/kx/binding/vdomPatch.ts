/** Key under which the placeholder of an open popup stores the popup. */
export const KX_POPUP = Symbol('popup');

/**
 * Key under which a slot node stores a function that returns the node to the component that has placed it. Called when
 * a renderer removes the node.
 */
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

/** Makes `firstChild` return an open popup, so that a renderer finds the popup where it was rendered. */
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

/** Makes `removeChild` return slot nodes to their component instead of removing them. */
export function patchSlotParent(node: Node & Patched): void {
  if (node[slotPatched]) return;
  node[slotPatched] = true;
  const { removeChild } = node;
  Object.defineProperty(node, 'removeChild', {
    configurable: true,
    value(this: Node, child: Node & Marked): Node | undefined {
      const returnToComponent = child[KX_SLOT_REMOVE];
      if (!returnToComponent) return removeChild.call(this, child);
      returnToComponent();
      return undefined;
    },
  });
}
