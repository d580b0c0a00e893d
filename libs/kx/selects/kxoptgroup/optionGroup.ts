import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { boolean, onlyBound, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../../widget/bridge/definitionBridge.ts';

const kxOptgroup = element(
  'kx-optgroup',
  {
    /** Whether all options in the group are disabled. */
    disabled: boolean.or(false),
    label: string,
    /** Set by the surrounding component, which renders the group itself. */
    customOptgroupRenderer: onlyBound<(group: HTMLElement) => void>(),
  },
  { methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-optgroup': ElementOf<typeof kxOptgroup>;
  }
}

/** A group of options in a select, with a heading. The select renders both. */
class OptionGroup implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof kxOptgroup>>) {}

  updateDOM(): void {
    const { element: group, props } = this.context;
    const draw = props.customOptgroupRenderer;
    if (typeof draw === 'function') draw(group);
  }
}

register(kxOptgroup.tag, { metadata: { ...kxOptgroup.metadata, extension: { _CONSTRUCTOR: OptionGroup } } });
