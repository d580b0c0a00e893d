/*
 * Defines an element that displays the children assigned to one slot and hides the others with an
 * inline `display` style. A change of `value` passes over all children, while a mutation observer
 * handles children that come and go between those passes. Both paths end in the same visibility
 * check, which also tells the widgets inside a child when it is shown or hidden. The style that a
 * child had on arrival is remembered, and given back when it leaves.
 */
import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { string } from '../../elements/property.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../../widget/bridge/definitionBridge.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';

const switcher = element(
  'kx-switcher',
  {
    /** Name of the slot whose content is shown. */
    value: string.or(''),
  },
  { methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'], extension: { _CONTROLS_SUBTREE_HIDDEN: true } },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-switcher': ElementOf<typeof switcher, Switcher>;
  }
}

/** Shows the content of one slot, and hides all other content. */
class Switcher implements DefinitionInstance {
  /** The `display` styles that the application has set on its content. */
  readonly #ownDisplay = new WeakMap<HTMLElement, string>();
  /**
   * True until the first pass is done. During that pass, children that are already visible are
   * reported as shown too.
   */
  #isInitial = true;

  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof switcher>>) {}

  createDOM(): void {
    new MutationObserver((changes) => this.#updateChangedChildren(changes)).observe(this.context.element, {
      childList: true,
    });
  }

  updateDOM(): void {
    for (const child of this.context.element.children) this.#updateVisibility(child);
    this.#isInitial = false;
  }

  #updateChangedChildren(changes: readonly MutationRecord[]): void {
    const { element: root } = this.context;
    const collectNodes = (getNodes: (change: MutationRecord) => NodeList) =>
      new Set(changes.flatMap((change) => [...getNodes(change)]));
    for (const child of collectNodes((change) => change.removedNodes)) {
      // A child that was only moved within the switcher is listed as both removed and added. It
      // still has this parent, so its remembered style must be kept.
      if (child instanceof HTMLElement && child.parentNode !== root) this.#restoreDisplay(child);
    }
    // A child may have left again before the observer runs, so its current parent decides.
    for (const child of collectNodes((change) => change.addedNodes))
      if (child.parentNode === root) this.#updateVisibility(child);
  }

  #updateVisibility(child: Node): void {
    if (!(child instanceof HTMLElement)) return;
    const { style } = child;
    // Stored once, before the first change. Storing it again later would mistake the `none` set
    // below for the application's own style.
    if (!this.#ownDisplay.has(child)) this.#ownDisplay.set(child, style.display);
    const isHidden = style.display === 'none';
    const isInShownSlot = getSlotAssignment(child) === (this.context.props.value ?? '');
    if (isInShownSlot) {
      if (isHidden) style.display = '';
      // After the first pass, a child that was already visible isn't reported again.
      if (isHidden || this.#isInitial) subtreeShown(child, { initialRender: this.#isInitial });
    } else if (!isHidden) {
      style.display = 'none';
      subtreeHidden(child);
    }
  }

  #restoreDisplay(child: HTMLElement): void {
    // Deleting the entry lets the style be read anew if the child is added again.
    child.style.display = this.#ownDisplay.get(child) ?? '';
    this.#ownDisplay.delete(child);
  }
}

register(switcher.tag, {
  metadata: { ...switcher.metadata, extension: { ...switcher.metadata.extension, _CONSTRUCTOR: Switcher } },
});
