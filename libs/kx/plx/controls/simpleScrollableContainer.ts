import './scrolling.css';
import { AnimFadeOut } from '../anim/fades.ts';
import { Timer } from '../anim/timer.ts';
import type { ComponentEvent } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { ToolkitMouseEvent } from '../input/pointer/mouseEvent.ts';
import { ClipPath } from '../scene/clipPath.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { LinearGradientFill } from '../scene/gradientFill.ts';
import { Mask } from '../scene/mask.ts';
import { Rect } from '../shapes/rect.ts';
import { Agent } from '../util/agent.ts';
import { SimpleScrollbar } from './simpleScrollbar.ts';

const BAR = { width: 3, gap: 2, color: 'var(--edge, #9e9e9e)', backgroundColor: 'var(--sky-2, #f0f0f0)' } as const;
/** Time after scrolling until the bar disappears, in milliseconds, and duration of its fade-out, in seconds. */
const HIDE = { delay: 100, duration: 0.2 } as const;
/** One step of the wheel counts as three lines, and scrolls a legend by one entry. */
const PIXELS_PER_LINE = 16;
/** Share of the pane over which content fades out if there is more of it. */
const FADE = 0.1;

type ScrollPosition = 'start' | 'middle' | 'end';

/** Parts that only exist while the content is larger than the pane. */
interface Scrolling {
  /** Fades the content at edges beyond which there is more. */
  readonly frame: Container;
  readonly masks: Readonly<Record<ScrollPosition, Mask>>;
  readonly bar: SimpleScrollbar;
}

function createMasks(bounds: Rectangle, isHorizontal: boolean): Readonly<Record<ScrollPosition, Mask>> {
  const [angleFromStart, angleFromEnd] = isHorizontal ? [0, 180] : [270, 90];
  const createMask = (angle: number, alphas: readonly number[], stops: readonly number[]) => {
    const white = alphas.map(() => '#ffffff');
    return new Mask(new LinearGradientFill(angle, white, alphas, stops), bounds);
  };
  return {
    start: createMask(angleFromEnd, [0, 1], [0, FADE]),
    middle: createMask(angleFromEnd, [0, 1, 1, 0], [0, FADE, 1 - FADE, 1]),
    end: createMask(angleFromStart, [0, 1], [0, FADE]),
  };
}

/**
 * Pane of fixed size. If its content is larger, users can scroll it in one direction, by wheel or by dragging. Add the
 * content to `getScrollingPane()`, then call `prepareContentPane()`.
 */
export class SimpleScrollableContainer extends Container {
  readonly #size: Rectangle;
  readonly #isBarAlwaysShown: boolean;
  readonly #isHorizontal: boolean;
  readonly #pane: Container;
  readonly #hideTimer = new Timer(HIDE.delay, () => this.#hideBar());
  #scrolling: Scrolling | undefined;
  #fadeOut: AnimFadeOut | undefined;
  #contentSize: number;
  #offset = 0;

  constructor(context: Context, width: number, height: number, scrolling = 'asNeeded', isHorizontal = false) {
    super(context);
    this.#size = new Rectangle(0, 0, width, height);
    this.#isBarAlwaysShown = scrolling === 'always';
    this.#isHorizontal = isHorizontal;
    this.#contentSize = this.#getVisibleSize();
    // Receives pointer events where there is no content.
    const background = new Rect(context, 0, 0, width, height);
    background.setInvisibleFill();
    this.#pane = new Container(context);
    this.addChild(background);
    this.addChild(this.#pane);
    if (!Agent.isTouchDevice()) {
      this.addEvtListener<ToolkitMouseEvent>('wheel', (event) => this.#onWheel(event), { passive: false });
    }
  }

  getScrollingPane(): Container {
    return this.#pane;
  }

  getWidth(): number {
    return this.#size.w;
  }

  getHeight(): number {
    return this.#size.h;
  }

  hasScrollingContent(): boolean {
    return this.#contentSize > this.#getVisibleSize();
  }

  /**
   * Whether the user is dragging the content. The pane can then be moved to the next drawing, where the drag continues.
   */
  isDragged(): boolean {
    return this.#scrolling?.bar.isDragged() ?? false;
  }

  /** Takes over the scroll position of another pane. */
  followPane(pane: SimpleScrollableContainer): void {
    this.#offset = pane.#offset;
  }

  /** Measures the content. Keeps the scroll position if there is still enough content. */
  prepareContentPane(): void {
    this.#pane.setTranslate(0, 0);
    const [start, extent] = this.#measure(this.#pane);
    const visible = this.#getVisibleSize();
    this.#contentSize = start + extent;
    if (!this.hasScrollingContent()) {
      this.#offset = 0;
      this.#endScrolling();
      return;
    }
    // The space after the content is as large as the space before it.
    this.#contentSize += start;
    this.#scrolling ??= this.#startScrolling();
    this.#placeBar(this.#scrolling.bar);
    this.#show(this.#scrolling, Math.min(this.#offset, this.#contentSize - visible));
    // Until the user scrolls, the bar shows that there is more content, even if no item is cut off at the edge.
    this.#scrolling.bar.setAlpha(1);
  }

  /** Scrolls no further than necessary. */
  scrollIntoView(node: Displayable): void {
    if (!this.hasScrollingContent()) return;
    const [margin] = this.#measure(this.#pane);
    const [start, extent] = this.#measure(node);
    const [minOffset, maxOffset] = [start + extent - this.#getVisibleSize() + margin, start - margin];
    if (this.#offset < minOffset) this.#scrollTo(minOffset);
    else if (this.#offset > maxOffset) this.#scrollTo(maxOffset);
  }

  override destroy(): void {
    this.#hideTimer.stop();
    this.#fadeOut?.stop();
    super.destroy();
  }

  #getVisibleSize(): number {
    return this.#isHorizontal ? this.#size.w : this.#size.h;
  }

  /** Returns the start and length of a part of the content. */
  #measure(node: Displayable): readonly [start: number, extent: number] {
    const { x, y, w, h } = node.getDimensions(this.#pane);
    return this.#isHorizontal ? [x, w] : [y, h];
  }

  #startScrolling(): Scrolling {
    const context = this.getCtx();
    const { w, h } = this.#size;
    const clip = new ClipPath();
    clip.addRect(0, 0, w, h);
    this.#pane.setClipPath(clip);
    const frame = new Container(context);
    frame.addChild(this.#pane);
    this.addChild(frame);
    const onMove = (event: ComponentEvent) => {
      if (event.type === 'plxSimpleScrollbar') this.#scrollTo(event.newMin);
    };
    const bar = new SimpleScrollbar(context, onMove, this);
    this.addChild(bar);
    this.setClassName(`kx-plx-scroll-pane${this.#isHorizontal ? '-horizontal' : ''}`);
    return { frame, bar, masks: createMasks(this.#size, this.#isHorizontal) };
  }

  #endScrolling(): void {
    const scrolling = this.#scrolling;
    if (!scrolling) return;
    this.#scrolling = undefined;
    this.#hideTimer.reset();
    this.#fadeOut?.stop();
    this.#fadeOut = undefined;
    this.#pane.setClipPath();
    this.addChild(this.#pane);
    this.setClassName();
    for (const part of [scrolling.frame, scrolling.bar]) {
      part.removeFromParent();
      part.destroy();
    }
  }

  #placeBar(bar: SimpleScrollbar): void {
    const { w, h } = this.#size;
    const { width, gap, color, backgroundColor } = BAR;
    const options = { min: 0, max: this.#contentSize, isHorizontal: this.#isHorizontal, color, backgroundColor };
    if (this.#isHorizontal) {
      bar.setTranslate(gap, h - width - gap);
      bar.render(options, w - 2 * gap, width);
    } else {
      bar.setTranslate(Agent.isRightToLeft(this.getCtx()) ? gap : w - width - gap, gap);
      bar.render(options, width, h - 2 * gap);
    }
  }

  #scrollTo(offset: number): void {
    if (!this.#scrolling) return;
    this.#show(this.#scrolling, offset);
    this.#showBar();
  }

  #show({ frame, masks, bar }: Scrolling, offset: number): void {
    const visible = this.#getVisibleSize();
    this.#offset = offset;
    if (this.#isHorizontal) this.#pane.setTranslateX(-offset);
    else this.#pane.setTranslateY(-offset);
    bar.setViewportRange(offset, offset + visible);
    frame.setMask(masks[offset <= 0 ? 'start' : offset + visible >= this.#contentSize ? 'end' : 'middle']);
  }

  #onWheel(event: ToolkitMouseEvent): void {
    if (!this.hasScrollingContent()) return;
    const maxOffset = this.#contentSize - this.#getVisibleSize();
    const newOffset = Math.min(maxOffset, Math.max(0, this.#offset - PIXELS_PER_LINE * (event.wheelDelta ?? 0)));
    // At the end of the content, the wheel scrolls the page.
    if (newOffset === this.#offset) return;
    this.#scrollTo(newOffset);
    event.preventDefault();
  }

  #showBar(): void {
    this.#fadeOut?.stop(true);
    this.#fadeOut = undefined;
    this.#scrolling?.bar.setAlpha(1);
    this.#hideTimer.reset();
    if (!this.#isBarAlwaysShown && !Agent.isEnvironmentTest()) this.#hideTimer.start();
  }

  #hideBar(): void {
    this.#hideTimer.reset();
    this.#fadeOut = new AnimFadeOut(this.getCtx(), this.#scrolling?.bar, HIDE.duration);
    this.#fadeOut.play();
  }
}
