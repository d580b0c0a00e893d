import type { SlotMap } from '../../elements/slots.ts';
import type { VComponentMetadata } from '../definition.ts';

/** Content that a page gave an element, and the property in which the component gets it. */
export interface SlotContent {
  readonly slot: string;
  readonly prop: string;
  /** Whether the property holds the content of several slots, each under its name. */
  readonly isDynamic: boolean;
  readonly isTemplate: boolean;
  readonly nodes: readonly Node[];
}

/** Content for other slots than those of the component is not among them, and stays hidden. */
export function findSlotContent(slots: SlotMap, metadata: VComponentMetadata): readonly SlotContent[] {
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
