import './tooltip.css';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { CSSStyle } from '../style/cssStyle.ts';
import { Agent } from '../util/agent.ts';
import { offsetOfTip, placeInside } from './placeTip.ts';
import { tooltipMarkup } from './tooltipMarkup.ts';

/** Strings may contain simple tags. `true` means that an application's renderer has already filled the tooltip. */
export type TooltipContent = string | Node | readonly Node[] | true;

/** Context for a renderer, which either fills `parentElement` or returns the content. */
export interface TooltipContext extends Record<string, unknown> {
  parentElement?: Element;
  _tooltipTemplateCleanup?: () => void;
}

const SHARED_ID = '_plxTooltip_shared_container';
const VIEWPORT_BUFFER = 15;
/** Minimum distance between the arrow and a side, so that the arrow isn't at a rounded corner, in pixels. */
const ARROW_MARGIN = 20;
const BORDER_COLOR = '#9ba2b0';
/** Above everything else, including dialogs. */
const TOP_Z_INDEX = String(2 ** 31 - 1);

/**
 * Returns the element at the end of the page that contains the tooltips of all drawings. It's removed with the last
 * tooltip.
 */
function getSharedContainer(): HTMLElement {
  const existing = document.getElementById(SHARED_ID);
  if (existing) return existing;
  const container = document.createElement('div');
  container.id = SHARED_ID;
  document.body.append(container);
  return container;
}

interface Tip {
  readonly x: number;
  readonly y: number;
  readonly content: TooltipContent;
}

/**
 * Shows texts over a drawing: tooltips, which appear after a delay and follow the pointer, and datatips, which appear
 * immediately.
 */
export class HtmlTooltipManager {
  static readonly _SHOW_DELAY = 500;

  protected readonly context: Context;
  readonly #id: string;
  #element: HTMLElement | undefined;
  #isTooltip = true;
  /** Tooltip to show when the delay ends, with the latest position of the pointer. */
  #pending: Tip | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #borderColor = BORDER_COLOR;
  #isDisplayed = false;
  /** Whether an application's renderer has set these itself. Only applies to the next display. */
  #customStyles = { className: false, borderColor: false };
  #cleanUp: (() => void) | undefined;

  constructor(context: Context, id = '_plxTooltip') {
    this.context = context;
    this.#id = id;
  }

  static createElement(
    tag: string,
    {
      style,
      content,
      classNames = [],
    }: {
      readonly style?: CSSStyle | undefined;
      readonly content?: string | number | readonly Node[] | undefined;
      readonly classNames?: readonly string[];
    } = {},
  ): HTMLElement {
    const element = document.createElement(tag);
    style?.applyStylesToElement(element);
    element.classList.add(...classNames);
    element.append(...(typeof content === 'object' ? content : [String(content ?? '')]));
    return element;
  }

  /** On touch devices, the tooltip appears immediately. Calls during the delay change its position and content. */
  showTooltip(
    x: number,
    y: number,
    content: TooltipContent | undefined,
    { isTracking = false, borderColor = BORDER_COLOR }: { isTracking?: boolean; borderColor?: string | undefined } = {},
  ): void {
    if (!content) return;
    this.#pending = { x, y, content };
    if (this.#timer !== undefined) return;
    this.#borderColor = borderColor;
    if (Agent.isTouchDevice() || (this.#isDisplayed && isTracking)) {
      this.#displayPending();
      return;
    }
    this.#timer = setTimeout(() => {
      this.#timer = undefined;
      this.#displayPending();
      this.#isDisplayed = true;
    }, HtmlTooltipManager._SHOW_DELAY);
  }

  showDatatip(x: number, y: number, content: TooltipContent | undefined, borderColor?: string, hasOffset = true): void {
    if (!content) return;
    this.clearTooltip();
    this.#isTooltip = false;
    this.#display({ x, y, content }, borderColor ?? BORDER_COLOR, hasOffset);
  }

  isShown(): boolean {
    return this.#element?.style.visibility === 'visible';
  }

  hideTooltip(): void {
    this.clearTooltip();
    this.#isDisplayed = false;
    const element = this.#element;
    if (!element) return;
    const left = Agent.isRightToLeft(this.context) ? '' : '0px';
    Object.assign(element.style, { visibility: 'hidden', overflow: '', width: '0px', height: '0px', left, top: '0px' });
    if (this.#runCleanUp()) element.replaceChildren();
  }

  /** Cancels a tooltip that hasn't appeared yet. */
  clearTooltip(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#pending = undefined;
  }

  getTooltipElem(): HTMLElement {
    this.#element ??= this.#createElement();
    return this.#element;
  }

  getTooltipBounds(): Rectangle {
    const element = this.getTooltipElem();
    element.style.height = 'auto';
    const [left, top] = [element.style.left, element.style.top].map((side) => Number.parseFloat(side) || 0);
    return new Rectangle(left, top, element.offsetWidth, element.offsetHeight);
  }

  /** Removes the tooltip from the page until it's needed again. */
  releaseTooltipResources(): void {
    this.hideTooltip();
    const container = this.#element?.parentElement;
    this.#element?.remove();
    this.#element = undefined;
    if (container?.id === SHARED_ID && !container.hasChildNodes()) container.remove();
  }

  /**
   * Lets an application's renderer create the content for `showDatatip`. Returns undefined if there is nothing to show.
   */
  getCustomTooltip(
    renderer: (context: Readonly<Record<string, unknown>>) => unknown,
    dataContext: TooltipContext,
  ): TooltipContent | undefined {
    const element = this.getTooltipElem();
    this.#runCleanUp();
    element.replaceChildren();
    element.className = '';
    element.style.borderColor = '';
    dataContext.parentElement = element;
    const record = this.context.fixRendererContext(dataContext);
    const content = renderer(record);
    this.#customStyles = { className: !!element.className, borderColor: !!element.style.borderColor };
    const { _tooltipTemplateCleanup: templateCleanup } = record;
    this.#cleanUp = typeof templateCleanup === 'function' ? () => templateCleanup() : undefined;
    if (typeof content === 'string' || content instanceof Node) return content || undefined;
    return element.hasChildNodes() ? true : undefined;
  }

  /** Moves the filled element near the pointer, and shows it. */
  protected PostElement(
    element: HTMLElement,
    x: number,
    y: number,
    receivesPointer: boolean,
    hasOffset: boolean,
  ): void {
    const pointerEvents = receivesPointer ? 'auto' : 'none';
    // Without `max-content`, the element would become narrower near the right edge of a page that is scrolled sideways.
    Object.assign(element.style, { pointerEvents, width: 'max-content', height: '', left: '0px', top: '0px' });
    const kind = Agent.isTouchDevice() ? 'touch' : this.#isTooltip ? 'tooltip' : 'datatip';
    const size = { w: element.offsetWidth, h: element.offsetHeight };
    const offset = hasOffset ? offsetOfTip(kind, size, Agent.isRightToLeft(this.context)) : { x: 0, y: 0 };
    this.positionTip(x + offset.x, y + offset.y);
    this.#updateArrow(element, x, y, hasOffset && kind === 'touch');
    element.style.visibility = 'visible';
    this.context.getTooltipAttachedCallback()?.(element);
  }

  /** Moves the tooltip as close to this position on the page as possible while keeping it visible. */
  protected positionTip(x: number, y: number): void {
    const element = this.getTooltipElem();
    const { clientWidth, clientHeight } = document.documentElement;
    const viewport = new Rectangle(
      window.scrollX + VIEWPORT_BUFFER,
      window.scrollY + VIEWPORT_BUFFER,
      clientWidth - 2 * VIEWPORT_BUFFER,
      clientHeight - 2 * VIEWPORT_BUFFER,
    );
    const maxWidth = viewport.w - 2 * VIEWPORT_BUFFER;
    if (element.offsetWidth > maxWidth) element.style.width = `${maxWidth}px`;
    const { w, h } = this.getTooltipBounds();
    const position = placeInside(viewport, new Rectangle(x, y, w, h));
    Object.assign(element.style, { left: `${position.x}px`, top: `${position.y}px` });
  }

  /** Override this for tooltips whose content never changes. */
  protected InitContent(_element: HTMLElement): void {}

  /** Adds an arrow to a tooltip above a finger, which points to its item. */
  #updateArrow(element: HTMLElement, x: number, y: number, isAbove: boolean): void {
    const { x: left, y: top, w, h } = this.getTooltipBounds();
    const arrowPosition = x - left;
    const isPointing = isAbove && top + h < y && arrowPosition > ARROW_MARGIN && arrowPosition < w - ARROW_MARGIN;
    element.classList.toggle('kx-plx-pointing', isPointing);
    if (isPointing) element.style.setProperty('--tip-arrow-at', `${arrowPosition}px`);
  }

  #createElement(): HTMLElement {
    const element = document.createElement('div');
    element.id = this.#id;
    Object.assign(element.style, { visibility: 'hidden', position: 'absolute', zIndex: TOP_Z_INDEX });
    getSharedContainer().append(element);
    this.InitContent(element);
    return element;
  }

  #displayPending(): void {
    this.#isTooltip = true;
    if (this.#pending) this.#display(this.#pending, this.#borderColor, true);
  }

  #display({ x, y, content }: Tip, borderColor: string, hasOffset: boolean): void {
    const element = this.getTooltipElem();
    if (typeof content === 'string') {
      const text = document.createElement('span');
      text.innerHTML = tooltipMarkup(content);
      element.replaceChildren(text);
    } else if (content !== true) {
      element.replaceChildren(...(content instanceof Node ? [content] : content));
    }
    if (!this.#customStyles.className) element.className = this.#isTooltip ? 'kx-plx-tooltip' : 'kx-plx-datatip';
    if (!this.#customStyles.borderColor) element.style.borderColor = borderColor;
    this.#customStyles = { className: false, borderColor: false };
    this.PostElement(element, x, y, false, hasOffset);
  }

  #runCleanUp(): boolean {
    const cleanUp = this.#cleanUp;
    this.#cleanUp = undefined;
    cleanUp?.();
    return !!cleanUp;
  }
}
