import { type ElementOf, element } from '../../elements/element.ts';
import { boolean } from '../../elements/property.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import './collapsible.ts';

const accordion = element(
  'kx-accordion',
  {
    /** Whether several sections can be open at the same time. */
    multiple: boolean.or(false),
  },
  { methods: ['refresh'] },
);

export type AccordionOptions = OptionsOf<typeof accordion>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-accordion': ElementOf<typeof accordion, Accordion>;
  }
}

/** A list of collapsible sections. By default, opening one closes the others. */
export class Accordion extends BaseComponent<AccordionOptions> {
  static override readonly widgetName: string = 'kxAccordion';
  static override readonly defaults: object = accordion.defaults;

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element, ended } = this;
    element.classList.add('kx-accordion', 'kx-component');
    element.addEventListener('kxBeforeExpand', (event) => this.#closeOthers(event), { signal: ended });
  }

  #closeOthers({ target, defaultPrevented }: Event): void {
    const { element } = this;
    const isOurs = (section: Element) => section.parentElement?.closest('kx-accordion') === element;
    if (defaultPrevented || this.option('multiple') || !(target instanceof Element) || !isOurs(target)) return;
    for (const section of element.querySelectorAll('kx-collapsible')) {
      if (section !== target && isOurs(section) && !section.contains(target) && section.expanded) section.collapse();
    }
  }
}

defineWidget(accordion, Accordion);
