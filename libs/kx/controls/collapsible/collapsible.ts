/*
 * Turns an element into a header with an icon button and a box that slides open and shut. Creation
 * moves the original children into these parts, and `destroy` moves them back. Presses and the
 * public methods go through `#toggle`, which asks listeners first, stores the `expanded` option
 * and starts `#animate`. The option is the source of truth, and classes and ARIA state are derived
 * from it. The `#animation` controller is shared between runs, so that a new animation ends the
 * one before.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, oneOf, string } from '../../elements/property.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';
import { Context } from '../../kernel/busy/context.ts';
import { disableAllFocusableElements, enableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import '../../kernel/dom/pressedControls.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import './collapsible.css';

/**
 * Animates a box to the height of its content, or closes it. The caller aborts `ended` when another animation begins.
 * Returns whether this one was completed.
 */
async function slide(box: HTMLElement, isOpen: boolean, ended: AbortSignal): Promise<boolean> {
  // Starts from the current height, so that reversing an unfinished animation doesn't jump. If a
  // box has reached 40 of 100 pixels when it is closed, it slides from 40 to 0.
  const from = box.hidden ? 0 : box.offsetHeight;
  box.hidden = false;
  box.style.maxHeight = `${from}px`;
  // The scroll height includes the content that the maximum height cuts off, so it can be measured
  // while the box is still closed.
  const to = isOpen ? box.scrollHeight : 0;
  // With equal heights, such as 0 and 0 for empty content, no transition would start, and there
  // would be nothing to wait for.
  if (from !== to) {
    box.classList.add('kx-collapsible-transition');
    // Reading the height makes the browser apply the start height. Without it, there would be no transition.
    void box.offsetHeight;
    box.style.maxHeight = `${to}px`;
    await transitionEnd(box, ended);
  }
  // Whoever aborted the signal is now in charge of the styles of the box, so they must not be
  // touched here.
  if (ended.aborted) return false;
  applyFinalState(box, isOpen);
  return true;
}

/** Applies the final state without an animation. An open box adapts to the height of its content. */
function applyFinalState(box: HTMLElement, isOpen: boolean): void {
  box.classList.remove('kx-collapsible-transition');
  // Removing the limit lets an open box grow when its content does. A fixed pixel value would cut
  // off anything added later.
  box.style.maxHeight = isOpen ? '' : '0px';
  box.hidden = !isOpen;
}

export const collapsible = element(
  'kx-collapsible',
  {
    expanded: boolean.or(false).writeback(),
    disabled: boolean.or(false),
    /**
     * The part of the section that the user presses to open and close it. With "disclosureIcon", the rest of the header
     * can contain links.
     */
    expandArea: oneOf('header', 'disclosureIcon').or('header'),
    /** Events that open and close the section, separated by spaces. */
    expandOn: string.or('click'),
  },
  {
    methods: ['expand', 'collapse', 'refresh'],
    events: ['kxBeforeExpand', 'kxExpand', 'kxBeforeCollapse', 'kxCollapse'],
    slots: ['', 'header'],
  },
);

export type CollapsibleOptions = OptionsOf<typeof collapsible>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-collapsible': ElementOf<typeof collapsible, Collapsible>;
  }
}

/** Selects elements in a header that don't open the section when they're pressed. */
const interactiveElements =
  '[data-kx-clickthrough="disabled"], .kx-clickthrough-disabled, a, button, input, select, textarea, kx-button';

/**
 * Shared by all instances, to tell apart the generated ids of elements that have no id themselves.
 */
let count = 0;

/** A section that expands below its header. */
export class Collapsible extends BaseComponent<CollapsibleOptions> {
  static override readonly widgetName: string = 'kxCollapsible';
  static override readonly defaults: object = collapsible.defaults;

  readonly #header = document.createElement('div');
  readonly #icon = document.createElement('button');
  readonly #wrapper = document.createElement('div');
  readonly #content = document.createElement('div');
  /** The original children of the element. */
  #nodes: readonly ChildNode[] = [];
  /** Aborted when the animation has ended, or another one begins. */
  #animation = new AbortController();
  /**
   * Aborted and replaced whenever `#listen` runs, which removes the listeners of the previous
   * options.
   */
  #listening = new AbortController();

  /** Opens the section, unless a listener of "kxBeforeExpand" prevents it. */
  expand(event?: Event): void {
    this.#toggle(true, event);
  }

  collapse(event?: Event): void {
    this.#toggle(false, event);
  }

  override GetFocusElement(): HTMLElement {
    return this.#icon;
  }

  /**
   * The order matters. Focusable elements are enabled while they are still in the header, and the
   * original nodes are moved out before the header and wrapper are removed, because those would
   * take the nodes with them.
   */
  override destroy(): void {
    this.#animation.abort();
    const { element } = this;
    enableAllFocusableElements(this.#header);
    element.prepend(...this.#nodes);
    this.#header.remove();
    this.#wrapper.remove();
    element.classList.remove('kx-collapsible', 'kx-component', 'kx-expanded', 'kx-collapsed');
    super.destroy();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    // Nodes in the "contextMenu" slot stay direct children of the element. They are neither moved
    // here nor put back by `destroy`.
    const nodes = [...element.childNodes].filter((node) => getSlotAssignment(node) !== 'contextMenu');
    this.#nodes = nodes;
    const { firstElementChild: first } = element;
    // A custom element names its header with a slot, and can have several such nodes. For a plain
    // element the first child element is the header, and text before it goes into the content.
    const isHeader = (node: Node) => (this._IsCustomElement() ? getSlotAssignment(node) === 'header' : node === first);
    count += 1;
    // An element with the id "Mail" gets "kx-collapsible-Mail-header". Without an id, the third
    // section created gets "kx-collapsible-3-header", since the count also rises for elements that
    // have one.
    const id = `kx-collapsible-${element.id || count}`;
    this.#header.id = `${id}-header`;
    this.#header.className = 'kx-collapsible-header';
    this.#content.id = `${id}-content`;
    this.#content.className = 'kx-collapsible-content kx-component-content';
    this.#wrapper.className = 'kx-collapsible-wrapper';
    this.#icon.type = 'button';
    this.#icon.className = 'kx-collapsible-header-icon';
    this.#icon.setAttribute('aria-controls', this.#content.id);
    this.#icon.setAttribute('aria-labelledby', this.#header.id);
    this.#header.append(this.#icon, ...nodes.filter(isHeader));
    this.#content.append(...nodes.filter((node) => !isHeader(node)));
    this.#wrapper.append(this.#content);
    element.prepend(this.#header, this.#wrapper);
    element.classList.add('kx-collapsible', 'kx-component');
    // The initial state appears without an animation and without events.
    applyFinalState(this.#wrapper, this.#isExpanded);
    this.#showState(true);
    this.#listen();
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    // Transitions don't run outside the page, so the animation must be completed here.
    if (!this.#animation.signal.aborted) {
      // The abort makes a waiting `#animate` return early, so it fires no closing event. The box
      // then gets the state that the option asks for.
      this.#animation.abort();
      applyFinalState(this.#wrapper, this.#isExpanded);
    }
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    // Setting the option this way starts the animation without a "before" event, so listeners
    // can't refuse it. Other options can change the listeners or the disabled state, which
    // `#listen` sets up afresh.
    if (name === 'expanded') void this.#animate(flags._context?.originalEvent);
    else if (name !== 'contextMenu') this.#listen();
  }

  get #isExpanded(): boolean {
    return this.option('expanded') === true;
  }

  /**
   * Can be called repeatedly. The old listeners are removed first, or the section would still
   * react to events or an area that the options no longer name.
   */
  #listen(): void {
    this.#listening.abort();
    this.#listening = new AbortController();
    const signal = AbortSignal.any([this.ended, this.#listening.signal]);
    const isIconOnly = this.option('expandArea') === 'disclosureIcon';
    const isDisabled = this.option('disabled') === true;
    this.element.classList.toggle('kx-disabled', isDisabled);
    this.#icon.disabled = isDisabled;
    if (isDisabled) disableAllFocusableElements(this.#header);
    else enableAllFocusableElements(this.#header);
    this.#header.classList.toggle('kx-collapsible-pressable', !isIconOnly);
    // "click  mouseover" gives two types, since any run of spaces separates them. An empty or
    // missing option gives none.
    const types: readonly string[] = this.option('expandOn')?.match(/\S+/g) ?? [];
    const area = isIconOnly ? this.#icon : this.#header;
    for (const type of types) area.addEventListener(type, (event) => this.#press(event), { signal });
    // The icon reacts to clicks whatever `expandOn` says. As it is a button, this also keeps Enter
    // and Space working when the option is, for example, "mouseover".
    if (!types.includes('click')) this.#icon.addEventListener('click', (event) => this.#press(event), { signal });
  }

  #press(event: Event): void {
    const { target } = event;
    if (this.option('disabled') === true || event.defaultPrevented || !(target instanceof Element)) return;
    const control = target.closest(interactiveElements);
    // Links and fields in the header keep their own behavior. The icon is a button too and needs
    // the exception. The check with `contains` ignores a match outside the header, such as an
    // ancestor of the whole section.
    if (control && control !== this.#icon && this.#header.contains(control)) return;
    event.preventDefault();
    event.stopPropagation();
    this.#toggle(!this.#isExpanded, event);
    // Also happens when a listener refused the change, so that the keyboard can be used from here
    // on.
    this.#icon.focus({ preventScroll: true });
  }

  #toggle(isExpanded: boolean, event?: Event): void {
    // Asking for the state that the section already has does nothing and fires no events.
    if (this.option('disabled') === true || this.#isExpanded === isExpanded) return;
    // Comes before the option is set, so a refusal leaves nothing to undo.
    if (!this._trigger(isExpanded ? 'beforeExpand' : 'beforeCollapse', event, this.#parts)) return;
    const context = { internalSet: true, writeback: true, ...(event && { originalEvent: event }) };
    this.option('expanded', isExpanded, { _context: context });
    void this.#animate(event);
  }

  get #parts() {
    return { header: this.#header, content: this.#content };
  }

  /**
   * Resolves early, without a closing event, if another animation takes over. Up to the first wait
   * it runs synchronously, and without a slide there is no wait at all.
   */
  async #animate(event?: Event): Promise<void> {
    const { element } = this;
    const isExpanded = this.#isExpanded;
    // Ends the previous run, which releases its own busy state only after this one has added
    // another. The page therefore doesn't seem ready in between.
    this.#animation.abort();
    const animation = new AbortController();
    this.#animation = animation;
    // Assistive technology learns of the new state at once, whereas the classes follow when the
    // animation has ended.
    this.#icon.ariaExpanded = String(isExpanded);
    const release = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `The collapsible id='${element.id}' is animating.` });
    try {
      const isVisible = document.visibilityState === 'visible' && element.isConnected;
      if (!isVisible || element.classList.contains('kx-collapsible-skip-animation'))
        applyFinalState(this.#wrapper, isExpanded);
      else if (!(await slide(this.#wrapper, isExpanded, animation.signal))) return;
      // Marks the animation as finished, which `_ReleaseResources` reads from the signal.
      animation.abort();
      this.#showState();
    } finally {
      release();
    }
    // Fires after the busy state is released, so listeners don't find the page kept busy by this
    // animation.
    this._trigger(isExpanded ? 'expand' : 'collapse', event, this.#parts);
  }

  #showState(initialRender = false): void {
    const isExpanded = this.#isExpanded;
    this.element.classList.toggle('kx-expanded', isExpanded);
    this.element.classList.toggle('kx-collapsed', !isExpanded);
    this.#icon.ariaExpanded = String(isExpanded);
    // Reports the change for the wrapper, which contains the content. `initialRender` is true just
    // for the call during creation.
    if (isExpanded) subtreeShown(this.#wrapper, { initialRender });
    else subtreeHidden(this.#wrapper);
  }
}

defineWidget(collapsible, Collapsible);
