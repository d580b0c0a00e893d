import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { boolean, onlyBound, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../../widget/bridge/definitionBridge.ts';

const kxOptgroup = element(
  'kx-optgroup',
  {
    /** Whether none of the options in the group can be chosen. */
    disabled: boolean.or(false),
    label: string,
    /** Set by the component that offers the choice, to show the group in its own way. */
    customOptgroupRenderer: onlyBound<(group: HTMLElement) => void>(),
  },
  { methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-optgroup': ElementOf<typeof kxOptgroup>;
  }
}

/** A heading for some of the options of a select, which shows both. */
class OptionGroup implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof kxOptgroup>>) {}

  updateDOM(): void {
    const { element: group, props } = this.context;
    const draw = props.customOptgroupRenderer;
    if (typeof draw === 'function') draw(group);
  }
}

register(kxOptgroup.tag, { metadata: { ...kxOptgroup.metadata, extension: { _CONSTRUCTOR: OptionGroup } } });
