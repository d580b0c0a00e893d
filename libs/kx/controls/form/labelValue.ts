/*
 * Styles a label and its value to line up with the fields of a form. Edge and width come from the
 * surrounding form's provided properties, while the column span arrives as data attributes; the
 * form writes those first and then calls `refresh`.
 */
import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { oneOf, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../../widget/bridge/definitionBridge.ts';
import { getLabelWidth } from './columnSpans.ts';
import './form.css';

/**
 * `containerLabelEdge` carries the form's real edge, whereas `labelEdge` would deliver `provided`
 * for both `start` and `top`.
 */
const labelValue = element(
  'kx-label-value',
  {
    labelEdge: oneOf('inside', 'start', 'top').or('top').consumes('containerLabelEdge'),
    labelWidth: string.or('33%').consumes('labelWidth'),
  },
  { methods: ['refresh'], slots: ['label', 'value'] },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-label-value': ElementOf<typeof labelValue>;
  }
}

/** A label and its value, arranged like the fields of the surrounding form. */
class LabelValue implements DefinitionInstance {
  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof labelValue>>) {}

  updateDOM(): void {
    const { element: root, props } = this.context;
    root.classList.add('kx-label-value');
    root.classList.toggle('kx-label-value-start', props.labelEdge === 'start');
    // Set by the surrounding form if the element spans several columns.
    const { kxColspan = '1', kxColumnGap = '0px' } = root.dataset;
    const span = { colspan: Number(kxColspan), columnGap: kxColumnGap };
    // For `33%`, a span of 2 and a gap of 16px, this is 16.5% less 2.64px, the width of a label in
    // one column.
    root.style.setProperty('--kx-form-label', getLabelWidth(props.labelWidth ?? '33%', span));
  }
}

register(labelValue.tag, { metadata: { ...labelValue.metadata, extension: { _CONSTRUCTOR: LabelValue } } });
