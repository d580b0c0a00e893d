import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { anything, boolean, onlyBound } from '../../elements/property.ts';
import { getSlotMap, isSlotable } from '../../elements/slots.ts';
import { register } from '../bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../bridge/definitionBridge.ts';
import './option.css';

const kxOption = element(
  'kx-option',
  {
    disabled: boolean.or(false),
    value: anything(),
    /** Set by the component that offers the choice, to show it in its own way. */
    customOptionRenderer: onlyBound<(option: HTMLElement) => void>(),
  },
  { methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-option': ElementOf<typeof kxOption>;
  }
}

/** In the order in which they are shown. */
const slots = ['startIcon', '', 'endIcon'] as const;

/** One of the choices that a component offers: a label, with icons beside it. */
class Option implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof kxOption>>) {}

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

register(kxOption.tag, { metadata: { ...kxOption.metadata, extension: { _CONSTRUCTOR: Option } } });
