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
    /** Set by components that render their options themselves. */
    customOptionRenderer: onlyBound<(option: HTMLElement) => void>(),
  },
  { methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-option': ElementOf<typeof kxOption>;
  }
}

/** In display order. */
const slots = ['startIcon', '', 'endIcon'] as const;

/** An option that a component offers: a label, with optional icons next to it. */
class Option implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof kxOption>>) {}

  updateDOM(): void {
    const { element, props } = this.context;
    const nodesBySlot = getSlotMap(element);
    const orderedNodes = slots.flatMap((slot) => nodesBySlot[slot] ?? []);
    const currentNodes = [...element.childNodes].filter(isSlotable);
    // Moves nodes only if necessary, because bindings depend on their position.
    if (
      currentNodes.length !== orderedNodes.length ||
      currentNodes.some((node, index) => node !== orderedNodes[index])
    ) {
      for (const node of currentNodes) node.remove();
      element.append(...orderedNodes);
    }
    props.customOptionRenderer?.(element);
  }
}

register(kxOption.tag, { metadata: { ...kxOption.metadata, extension: { _CONSTRUCTOR: Option } } });
