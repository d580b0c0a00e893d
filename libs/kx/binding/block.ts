import type { SlotAssigned } from '../elements/slots.ts';
import { BindingSite, type Scope } from './bindingSite.ts';

/** Pair of comments that enclose the content of a binding element. */
export class Block {
  constructor(
    readonly start: Comment & SlotAssigned,
    readonly end: Comment & SlotAssigned,
    /** Slot of the enclosing component that the content is assigned to. */
    readonly slot = '',
  ) {}

  append(...nodes: readonly Node[]): void {
    this.end.before(...nodes);
  }
}

/** Creates the comments that replace a binding element. Their text describes the element. */
export function blockFor(element: Element): Block {
  const attributes = [...element.attributes].map(({ name, value }) => ` ${name}='${value}'`);
  const [start, end] = [`${element.localName}${attributes.join('')}`, `/${element.localName}`];
  return new Block(document.createComment(start), document.createComment(end), slotOf(element));
}

/** Returns the slot of a binding element. Without a slot of its own, this is the slot of its first content element. */
function slotOf(element: Element): string {
  const ownSlot = element.getAttribute('slot');
  if (ownSlot !== null || !element.localName.startsWith('kx-bind-')) return ownSlot ?? '';
  const [first] = element.children;
  const content = first instanceof HTMLTemplateElement ? first.content.firstElementChild : first;
  return content ? slotOf(content) : '';
}

export abstract class BlockSite extends BindingSite {
  readonly #slot: string;

  constructor(block: Block) {
    super(block.start);
    this.#slot = block.slot;
  }

  protected abstract bindBlock(block: Block, scope: Scope): void;

  override bind(scope: Scope): void {
    const start = scope.nodes[this.index];
    const end = start?.nextSibling;
    if (!(start instanceof Comment && end instanceof Comment)) return;
    const block = new Block(start, end, this.#slot);
    if (block.slot) block.start.__kx_slots = block.end.__kx_slots = block.slot;
    this.bindBlock(block, scope);
  }
}
