import { getSlotMap, isSlotable } from '../../elements/slots.ts';
import { register } from '../bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../bridge/definitionBridge.ts';
import './option.css';

interface OptionProperties {
  disabled: boolean;
  value: unknown;
  /** Set by the component that offers the choice, to show it in its own way. */
  customOptionRenderer: ((option: HTMLElement) => void) | undefined;
}

/** In the order in which they are shown. */
const slots = ['startIcon', '', 'endIcon'] as const;

/** One of the choices that a component offers: a label, with icons beside it. */
class Option implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<OptionProperties>) {}

  updateDOM(): void {
    const { element, props } = this.context;
    const nodesBySlot = getSlotMap(element);
    const shown = slots.flatMap((slot) => nodesBySlot[slot] ?? []);
    const present = [...element.childNodes].filter(isSlotable);
    // Nodes move only where they have to: bindings know their places.
    if (present.length !== shown.length || present.some((node, index) => node !== shown[index])) {
      for (const node of present) node.remove();
      element.append(...shown);
    }
    props.customOptionRenderer?.(element);
  }
}

register('kx-option', {
  metadata: {
    properties: {
      disabled: { type: 'boolean', value: false },
      value: { type: 'any' },
      customOptionRenderer: {},
    },
    extension: { _CONSTRUCTOR: Option },
  },
});
