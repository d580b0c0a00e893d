import { isSlotable, type SlotAssigned } from '../elements/slots.ts';
import type { Scope } from './bindingSite.ts';
import { type Block, BlockSite } from './block.ts';
import type { CompiledView } from './compiledView.ts';
import type { BindingContext, Evaluator } from './expression/index.ts';
import { toText } from './text.ts';

type Slots = Readonly<Record<string, readonly Node[]>>;

const isSlots = (value: unknown): value is Slots => typeof value === 'object' && value !== null;

/** Returns the nodes that the page has put into a slot of a composite. Expects the context of the composite's view. */
export function slotNodes({ __kx_slots }: BindingContext, name: unknown): readonly Node[] {
  const slot = toText(name);
  const nodes = isSlots(__kx_slots) && Object.hasOwn(__kx_slots, slot) ? __kx_slots[slot] : undefined;
  return nodes ?? [];
}

export interface SlotPlan {
  readonly name: Evaluator;
  /** Slot of the enclosing component that the nodes are assigned to, if any. */
  readonly outerSlot: string;
  /** Shown if the slot is empty. */
  readonly fallback: CompiledView;
}

/** Shows the nodes for a `kx-bind-slot`. They come from the page, which has already bound them. */
export class SlotSite extends BlockSite {
  constructor(
    block: Block,
    private readonly plan: SlotPlan,
  ) {
    super(block);
  }

  protected override bindBlock(block: Block, scope: Scope): void {
    const { name, outerSlot, fallback } = this.plan;
    const nodes: readonly (Node & SlotAssigned)[] = slotNodes(scope.context, name(scope.context, block.start));
    for (const node of nodes) node.__kx_slots = outerSlot;
    block.append(...nodes);
    if (nodes.some(isSlotable)) return;
    const shown = fallback.copy();
    shown.bindInside(scope.context, scope.host);
    scope.bindings.push({ target: block.start, dispose: () => shown.end() });
    block.append(shown.content);
  }
}
