import type { ComponentChild } from 'preact';
import { attachContent } from '../../binding/context.ts';
import { findBindingProviderType } from '../../elements/bindingProviderType.ts';
import { KestrixElementError } from '../../elements/elementError.ts';
import type { ElementState } from '../../elements/elementState.ts';
import type { SlotMap } from '../../elements/slots.ts';
import type { VComponentMetadata } from '../definition.ts';
import { type NodeOwner, showNode } from '../existingNode.ts';
import { subtrees } from '../hooks.ts';
import { execute } from '../templates/execute.ts';
import type { TemplateRenderer } from '../templates/renderCallback.ts';
import { SlotParkingLot } from './parkingLot.ts';

/** Content that a page gave an element, and the property in which the component gets it. */
interface SlotContent {
  readonly slot: string;
  readonly prop: string;
  /** Whether the property holds the content of several slots, each under its name. */
  readonly isDynamic: boolean;
  readonly isTemplate: boolean;
  readonly nodes: readonly Node[];
}

/** Content for other slots than those of the component is not among them, and stays hidden. */
function findSlotContent(slots: SlotMap, metadata: VComponentMetadata): readonly SlotContent[] {
  const dynamic = metadata.extension?._DYNAMIC_SLOT;
  return Object.entries(slots).flatMap(([slot, nodes]): readonly SlotContent[] => {
    const declared = metadata.slots && Object.hasOwn(metadata.slots, slot) ? metadata.slots[slot] : undefined;
    if (declared) {
      const isTemplate = declared.data !== undefined;
      return [{ slot, prop: slot || isTemplate ? slot : 'children', isDynamic: false, isTemplate, nodes }];
    }
    return dynamic ? [{ slot, prop: dynamic.prop, isDynamic: true, isTemplate: !!dynamic.isTemplate, nodes }] : [];
  });
}

/** The content that a page gave an element. Taken out of the element, it waits for the component to place it. */
export class ElementSlots implements NodeOwner {
  /** What the component gets of it. */
  readonly props: Record<string, unknown> = {};
  readonly #slots: SlotMap;

  constructor(
    private readonly state: ElementState,
    metadata: VComponentMetadata,
  ) {
    this.#slots = state.getSlotMap(true);
    // What binds the page also binds these, wherever they will stand.
    const nodes = Object.values(this.#slots).flat();
    for (const node of nodes) if (node instanceof Element) findBindingProviderType(node);
    attachContent(state.Element, nodes);
    for (const content of findSlotContent(this.#slots, metadata)) {
      this.#assign(content, content.isTemplate ? this.#rendererOf(content) : this.#nodesOf(content));
    }
    state.Element.replaceChildren();
  }

  placed(node: Node): void {
    SlotParkingLot.closeIfEmpty();
    subtrees.current.subtreeShown(node);
  }

  unplaced(node: Node): void {
    if (this.state.isComplete()) SlotParkingLot.parkNode(node);
    // The component is gone, and what it built around the node with it.
    else node.parentNode?.removeChild(node);
  }

  /** Hides what has no place in the tree of the component. */
  parkUnplaced(): void {
    SlotParkingLot.reconnectNodes(this.#slots);
  }

  disconnect(): void {
    SlotParkingLot.disconnectNodes(this.#slots);
  }

  #assign({ slot, prop, isDynamic }: SlotContent, value: unknown): void {
    const others = this.props[prop];
    this.props[prop] = isDynamic ? { ...(typeof others === 'object' && others), [slot]: value } : value;
  }

  #nodesOf({ nodes }: SlotContent): ComponentChild[] {
    return nodes.map((node) => showNode(node, this));
  }

  #rendererOf({ slot, nodes }: SlotContent): TemplateRenderer {
    const { Element: element } = this.state;
    const [template] = nodes;
    if (template instanceof HTMLTemplateElement) return (data) => execute(element, template, data);
    throw new KestrixElementError(element, `Slot content for template slot ${slot} must be a template element.`);
  }
}
