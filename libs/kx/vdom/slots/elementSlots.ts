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

/** Content that the application gave an element, and the component's property that receives it. */
interface SlotContent {
  readonly slot: string;
  readonly prop: string;
  /** Whether the property contains the content of several slots, by slot name. */
  readonly isDynamic: boolean;
  readonly isTemplate: boolean;
  readonly nodes: readonly Node[];
}

/** Omits content for slots that the component doesn't have. That content stays hidden. */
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

/** Content that the application gave an element. It's removed from the element, so that the component can place it. */
export class ElementSlots implements NodeOwner {
  /** Properties with which the component receives the content. */
  readonly props: Record<string, unknown> = {};
  readonly #slots: SlotMap;

  constructor(
    private readonly state: ElementState,
    metadata: VComponentMetadata,
  ) {
    this.#slots = state.getSlotMap(true);
    // The content stays bound to the application's data, wherever the component places it.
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
    // The component has been removed, together with everything that it rendered around the node.
    else node.parentNode?.removeChild(node);
  }

  /** Hides content that the component doesn't show. */
  parkUnplaced(): void {
    SlotParkingLot.reconnectNodes(this.#slots);
  }

  disconnect(): void {
    SlotParkingLot.disconnectNodes(this.#slots);
  }

  #assign({ slot, prop, isDynamic }: SlotContent, value: unknown): void {
    const existingValue = this.props[prop];
    this.props[prop] = isDynamic ? { ...(typeof existingValue === 'object' && existingValue), [slot]: value } : value;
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
