/*
 * Registers `kx-accordion`, which coordinates the `kx-collapsible` elements inside it. It holds no
 * list of them: the sections are looked up again for each event. When one of them is about to
 * expand, the accordion collapses its open siblings through their own `collapse` method.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean } from '../../elements/property.ts';
import { keepFocusInside } from '../../kernel/dom/keepFocusInside.ts';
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

  protected override _SetupResources(): void {
    super._SetupResources();
    const findControl = (section: HTMLElement) =>
      section.querySelector<HTMLElement>('.kx-collapsible-header-icon:enabled') ?? undefined;
    // Sections are passed as a function, so those added or removed later are taken into account.
    keepFocusInside(this.element, () => this.#sections, findControl, this.resources);
  }

  /** Without those of nested accordions. */
  get #sections() {
    const { element } = this;
    // The search also finds sections of inner accordions, so each one is kept only if its nearest
    // accordion is this one. A section nested in another section of the same accordion still
    // belongs to it.
    return [...element.querySelectorAll('kx-collapsible')].filter(
      (section) => section.parentElement?.closest('kx-accordion') === element,
    );
  }

  #closeOthers({ target, defaultPrevented }: Event): void {
    const sections = this.#sections;
    const opened = sections.find((section) => section === target);
    // The event bubbles, so it can come from a section of an inner accordion. Then `opened` is
    // undefined and nothing closes here. If a listener that ran earlier has refused the expansion,
    // the others stay open too.
    if (defaultPrevented || this.option('multiple') || !opened) return;
    for (const section of sections) {
      // A section around the one being opened must stay open, or it would hide it. If A contains B
      // and C stands beside A, opening B closes C but not A.
      if (section !== opened && !section.contains(opened) && section.expanded) section.collapse();
    }
  }
}

defineWidget(accordion, Accordion);
