import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { boolean, number, oneOf, string } from '../../elements/property.ts';
import { addResizeListener } from '../../kernel/dom/domUtils.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { DefinitionContext, DefinitionInstance } from '../../widget/bridge/definitionBridge.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { fitSpans, getLabelWidth } from './columnSpans.ts';
import { labelField } from './fieldLabel.ts';
import './form.css';
import './labelValue.ts';

/** Fields only need to know that the form provides their label, not where it is. */
const toField = { transform: { start: 'provided', top: 'provided' } };

const formLayout = element('kx-form-layout', {
  /** A fixed number of columns. With 0, it depends on the available width. */
  columns: number.or(0),
  maxColumns: number.or(1),
  /** Whether a field that doesn't fit into its row moves to the next one, or takes fewer columns. */
  colspanWrap: oneOf('wrap', 'nowrap').or('wrap'),
  direction: oneOf('row', 'column').or('row'),
  labelEdge: oneOf('inside', 'start', 'top').or('inside').provides('labelEdge', toField).provides('containerLabelEdge'),
  labelWidth: string.or('33%').provides('labelWidth'),
  labelWrapping: oneOf('truncate', 'wrap').or('wrap').provides('labelWrapping'),
  readonly: boolean.or(false).provides('readonly').provides('containerReadonly'),
  userAssistanceDensity: oneOf('compact', 'efficient', 'reflow')
    .or('reflow')
    .provides('userAssistanceDensity')
    .provides('containerUserAssistanceDensity'),
});

declare global {
  interface HTMLElementTagNameMap {
    'kx-form-layout': ElementOf<typeof formLayout>;
  }
}

/** Arranges fields in columns, and adds labels to those that don't show their own. */
class FormLayout implements DefinitionInstance {
  readonly #form = document.createElement('div');
  /** The application's bindings can add fields later, and remove them from their cells. */
  readonly #observer = new MutationObserver(() => relocatingSlots(() => this.#wrapFields()));

  constructor(private readonly context: DefinitionContext<PropertiesOf<typeof formLayout>>) {}

  createDOM(): void {
    const { element: root } = this.context;
    const form = this.#form;
    root.classList.add('kx-form-layout');
    form.className = 'kx-form';
    form.setAttribute('data-kx-internal', '');
    form.setAttribute('data-kx-context', '');
    form.append(...root.childNodes);
    root.append(form);
    this.#observer.observe(form, { childList: true });
    // The number of columns depends on the width.
    addResizeListener(form, () => this.#fitSpans(), 50, true);
  }

  updateDOM(): void {
    const { element: root, props } = this.context;
    const { classList, style } = this.#form;
    const columns = props.columns ?? 0;
    root.classList.toggle('kx-form-layout-no-min-column-width', columns > 0);
    classList.toggle('kx-enabled', props.readonly !== true);
    classList.toggle('kx-efficient', props.userAssistanceDensity === 'efficient');
    classList.toggle('kx-formlayout-labels-nowrap', props.labelWrapping === 'truncate');
    classList.toggle('kx-formlayout-labels-start', props.labelEdge === 'start');
    classList.toggle('kx-formlayout-by-column', props.direction === 'column');
    style.setProperty('--kx-form-columns', String(columns || Math.max(1, props.maxColumns ?? 1)));
    style.setProperty('--kx-form-label', props.labelWidth ?? '33%');
    this.#wrapFields();
  }

  /** Wraps each field in a cell at the same place in the form, where the application's bindings still find it. */
  #wrapFields(): void {
    for (const child of [...this.#form.children]) {
      if (child.matches('.kx-flex-item')) {
        const label = child.querySelector(':scope > kx-label[data-kx-internal]');
        if (child.childElementCount === (label ? 1 : 0)) child.remove();
        continue;
      }
      const cell = document.createElement('div');
      cell.className = 'kx-flex-item';
      child.before(cell);
      cell.append(child);
      labelField(cell, child);
      this.#observer.observe(cell, { childList: true });
    }
    this.#fitSpans();
  }

  #fitSpans(): void {
    const form = this.#form;
    const cells = [...form.children].filter((cell) => cell instanceof HTMLElement);
    const wantedSpans = cells.map(wantedSpanOf);
    if (wantedSpans.every((span) => span === 1) || !form.offsetWidth) return;
    // Spans must be reset first: a span with more columns than the form has would add columns.
    for (const { style } of cells) style.gridColumn = '';
    const { gridTemplateColumns, columnGap } = getComputedStyle(form);
    const columns = gridTemplateColumns.split(' ').length;
    const { colspanWrap, labelWidth } = this.context.props;
    const spans = fitSpans(wantedSpans, columns, colspanWrap !== 'nowrap');
    for (const [index, cell] of cells.entries()) {
      const colspan = spans[index] ?? 1;
      cell.style.gridColumn = `span ${colspan}`;
      cell.style.setProperty('--kx-form-label', getLabelWidth(labelWidth ?? '33%', { colspan, columnGap }));
      const labelValue = cell.querySelector<LabelValueElement>(':scope > kx-label-value');
      labelValue?.setAttribute('data-kx-colspan', String(colspan));
      labelValue?.setAttribute('data-kx-column-gap', columnGap);
      labelValue?.refresh();
    }
  }
}

type LabelValueElement = HTMLElementTagNameMap['kx-label-value'];

function wantedSpanOf(cell: HTMLElement): number {
  const span = Number(cell.querySelector(':scope > [colspan]')?.getAttribute('colspan'));
  return span > 1 ? Math.floor(span) : 1;
}

register(formLayout.tag, { metadata: { ...formLayout.metadata, extension: { _CONSTRUCTOR: FormLayout } } });
