/*
 * Renders the arrows, page links, page input and range text from a snapshot of the paging state,
 * and reports what the user chose through two callbacks: turn for a certain page, move for an
 * arrow. A click changes nothing here by itself; the display follows when show is called with new
 * facts. After that, fit can measure the rendered parts and hide those that take too much room, so
 * it needs an element that is laid out.
 */
import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';
import { makeActiveable, makeHoverable } from '../../widget/pointerClasses.ts';
import { hasLast, hasNext, hasPrevious, type PageFacts } from './pagedData.ts';
import { PageInput } from './pageInput.ts';
import { choosePageLinks, type PageLink } from './pageLinks.ts';
import type { Translate } from './pagingControlOptions.ts';
import { RangeText } from './rangeText.ts';

export type ArrowName = 'first' | 'previous' | 'next' | 'last';

export interface NavigationOptions {
  readonly isVertical: boolean;
  readonly type: 'numbers' | 'dots';
  /**
   * Becomes the limit of choosePageLinks, so it must be 5 or more.
   */
  readonly maxPageLinks: number;
  readonly isRtl: boolean;
  readonly translate: Translate;
  /**
   * Takes an index from 0, so page 1 is 0.
   */
  turn(page: number): void;
  move(to: ArrowName): void;
}

/** Attribute with the page that a link leads to. */
export const pageAttribute = 'data-kx-pagenum';

const arrowTexts: Readonly<Record<ArrowName, readonly [label: string, tip: string]>> = {
  first: ['labelAccNavFirstPage', 'tipNavFirstPage'],
  previous: ['labelAccNavPreviousPage', 'tipNavPreviousPage'],
  next: ['labelAccNavNextPage', 'tipNavNextPage'],
  last: ['labelAccNavLastPage', 'tipNavLastPage'],
};

/** The arrow that gets the focus when the focused one is disabled. */
const otherArrow = { first: 'next', previous: 'next', next: 'previous', last: 'previous' } as const;

/** Arrows, links and an input for turning pages. With dots, there are only links and the previous and next arrows. */
export class PageNavigation {
  readonly element = document.createElement('div');
  readonly links = document.createElement('div');
  readonly summary = new RangeText('kx-pagingcontrol-nav-input-summary');
  readonly input: PageInput | undefined;
  readonly arrows: ReadonlyMap<ArrowName, HTMLElement>;
  readonly #options: NavigationOptions;
  /** The current page and links, so that the links are only replaced if something changes. */
  #shownLinks = '';

  constructor(options: NavigationOptions) {
    // Must be set before the arrows are made, because #makeArrow reads its texts and callback from
    // here.
    this.#options = options;
    const { element, links, summary } = this;
    const hasDots = options.type === 'dots';
    const names = hasDots ? (['previous', 'next'] as const) : (['first', 'previous', 'next', 'last'] as const);
    this.arrows = new Map(names.map((name) => [name, this.#makeArrow(name)]));
    const arrows = [...this.arrows.values()];
    element.className = 'kx-pagingcontrol-nav';
    element.classList.toggle('kx-pagingcontrol-nav-vertical', options.isVertical);
    links.className = 'kx-pagingcontrol-nav-pages';
    // One listener on the container serves all links, so it keeps working when #showLinks replaces
    // them.
    links.addEventListener('click', (event) => this.#handleClick(event));
    if (!hasDots) {
      this.input = new PageInput(options.translate, options.turn);
      element.append(this.input.section, summary.element);
    }
    // The links go in the middle: four arrows give first, previous, links, next, last, and two
    // give previous, links, next.
    element.append(...arrows.slice(0, arrows.length / 2), links, ...arrows.slice(arrows.length / 2));
  }

  show(facts: PageFacts): void {
    this.input?.show(facts);
    this.summary.show(facts, this.#options.translate);
    // Read before the links are replaced, because a removed link loses the focus and could no
    // longer be found as the active element.
    const focused = document.activeElement;
    this.#showLinks(facts);
    // Next and last can differ: with an unknown page count and a full page, next is enabled but
    // last isn't, since its target isn't known.
    const isEnabled = {
      first: hasPrevious(facts),
      previous: hasPrevious(facts),
      next: hasNext(facts),
      last: hasLast(facts),
    };
    for (const [name, arrow] of this.arrows) setEnabled(arrow, isEnabled[name]);
    if (focused instanceof HTMLElement) this.#keepFocus(focused);
  }

  /** Hides parts that don't fit into this width. */
  fit(width: number): void {
    const { links, input, summary } = this;
    const arrows = [...this.arrows.values()];
    const setHidden = (isHidden: boolean, ...parts: readonly HTMLElement[]) => {
      for (const part of parts) part.classList.toggle('kx-pagingcontrol-nav-unfit', isHidden);
    };
    // Everything is shown again first, because parts hidden by an earlier call would distort the
    // measurements and could never come back.
    setHidden(false, links, summary.element, ...arrows);
    const widthOf = (...parts: readonly (HTMLElement | undefined)[]) =>
      parts.reduce((sum, part) => sum + (part?.offsetWidth ?? 0), 0);
    const [arrowWidth, summaryWidth] = [widthOf(...arrows), widthOf(summary.element)];
    // Links go first, then the summary, then the arrows; the input always stays. With arrows of
    // 120, a summary of 80, an input of 100 and links of 200, a width of 400 hides the links, 250
    // also the summary, and 200 also the arrows.
    const widthWithoutLinks = arrowWidth + summaryWidth + widthOf(input?.section);
    setHidden(widthWithoutLinks + widthOf(links) > width, links);
    setHidden(widthWithoutLinks > width, summary.element);
    setHidden(widthWithoutLinks - summaryWidth > width, ...arrows);
  }

  #handleClick(event: MouseEvent): void {
    event.preventDefault();
    const { target } = event;
    // The current page has the attribute too, but it's a div, so the selector skips it. Clicks on
    // gaps find no link either.
    const link = target instanceof Element ? target.closest(`a[${pageAttribute}]`) : null;
    if (link) this.#options.turn(Number(link.getAttribute(pageAttribute)));
  }

  #showLinks(facts: PageFacts): void {
    const { links } = this;
    const pageLinks = choosePageLinks(facts, this.#options.maxPageLinks);
    // The page is part of the key because the links alone may not change: with 5 pages, turning
    // from the first to the second keeps all five, but another one must be marked as current.
    const pageAndLinks = [facts.page, ...pageLinks].join(' ');
    if (pageAndLinks === this.#shownLinks) return;
    this.#shownLinks = pageAndLinks;
    links.replaceChildren(...pageLinks.map((link) => this.#makeLink(link, facts.page)));
  }

  #makeLink(link: PageLink, current: number): HTMLElement {
    if (link === 'gap') {
      const gap = document.createElement('span');
      gap.className = 'kx-pagingcontrol-nav-ellipsis';
      gap.textContent = '...';
      return gap;
    }
    const { type, translate, isRtl } = this.#options;
    const isCurrent = link === current;
    const hasDots = type === 'dots';
    // The current page isn't an anchor, so it can't be clicked or focused. #keepFocus relies on
    // this when it looks for a link.
    const element = isCurrent ? document.createElement('div') : makeAnchor();
    element.classList.add(hasDots ? 'kx-pagingcontrol-nav-dot' : 'kx-pagingcontrol-nav-page');
    element.classList.add(...(isCurrent ? ['kx-selected', 'kx-active', 'kx-disabled'] : ['kx-enabled']));
    element.setAttribute(pageAttribute, String(link));
    element.title = translate('tipNavPageLink', { pageNum: link + 1 });
    if (isCurrent) element.setAttribute('aria-current', 'page');
    const label = document.createElement('span');
    label.className = 'kx-helper-hidden-accessible';
    label.textContent = translate('labelAccNavPage');
    const number = document.createElement('span');
    // With dots, only the bullet is meant to be seen, and the number stays in the markup as hidden
    // text.
    number.classList.toggle('kx-helper-hidden-accessible', hasDots);
    number.dir = isRtl ? 'rtl' : 'ltr';
    number.textContent = String(link + 1);
    element.append(label, ' ', number);
    if (hasDots) {
      const bullet = document.createElement('span');
      bullet.className = 'kx-pagingcontrol-nav-bullet';
      bullet.classList.toggle('kx-selected', isCurrent);
      bullet.classList.toggle('kx-active', isCurrent);
      element.append(bullet);
    }
    return element;
  }

  #makeArrow(name: ArrowName): HTMLElement {
    const { translate, move } = this.#options;
    const [label, tip] = arrowTexts[name];
    const arrow = makeAnchor();
    arrow.classList.add(
      'kx-pagingcontrol-nav-arrow',
      `kx-pagingcontrol-nav-${name}`,
      'kx-component-icon',
      'kx-clickable-icon-nocontext',
    );
    arrow.role = 'button';
    arrow.title = translate(tip);
    arrow.ariaLabel = translate(label);
    arrow.addEventListener('click', (event) => {
      event.preventDefault();
      // An anchor still receives clicks when it's marked as disabled, so the state is checked
      // here.
      if (arrow.ariaDisabled !== 'true') move(name);
    });
    makeActiveable({ element: arrow });
    // Arrows stay disabled until show knows which pages exist.
    setEnabled(arrow, false);
    return arrow;
  }

  /** Keeps the focus nearby when the focused link has become the current page, or the focused arrow is disabled. */
  #keepFocus(focused: HTMLElement): void {
    const page = focused.getAttribute(pageAttribute);
    if (page !== null && !focused.isConnected) {
      const linkTo = (pageIndex: number) => this.links.querySelector<HTMLElement>(`a[${pageAttribute}="${pageIndex}"]`);
      // After a click on index 3, that page is now a div, so the link to index 4 gets the focus.
      // On the last page there is no later link, and the previous one is used.
      const next = linkTo(Number(page)) ?? linkTo(Number(page) + 1) ?? linkTo(Number(page) - 1);
      next?.focus({ preventScroll: true });
    }
    // Relies on show having updated the arrows already. When the last arrow leads to the last
    // page, it's disabled and the focus moves to the previous arrow.
    for (const [name, arrow] of this.arrows) {
      if (arrow === focused && arrow.ariaDisabled === 'true') {
        this.arrows.get(otherArrow[name])?.focus({ preventScroll: true });
      }
    }
  }
}

/**
 * The '#' address makes the anchor a real link, so click handlers must prevent the default, or the
 * browser would navigate to it.
 */
function makeAnchor(): HTMLElement {
  const anchor = document.createElement('a');
  anchor.href = '#';
  anchor.tabIndex = 0;
  anchor.addEventListener('contextmenu', (event) => event.preventDefault());
  // The listeners are on the link itself, so they need no cleanup.
  makeHoverable({ element: anchor });
  makeFocusable({ element: anchor, applyHighlight: true });
  return anchor;
}

/**
 * Sets the classes, the ARIA state and the tab order together, so that they can't disagree. The
 * click handler of an arrow and #keepFocus read the state back from ariaDisabled.
 */
function setEnabled(arrow: HTMLElement, isEnabled: boolean): void {
  arrow.classList.toggle('kx-enabled', isEnabled);
  arrow.classList.toggle('kx-disabled', !isEnabled);
  arrow.ariaDisabled = isEnabled ? null : 'true';
  arrow.tabIndex = isEnabled ? 0 : -1;
  // An arrow can be disabled while it has the focus, and would otherwise keep its highlight.
  if (!isEnabled) arrow.classList.remove('kx-focus', 'kx-focus-highlight');
}
