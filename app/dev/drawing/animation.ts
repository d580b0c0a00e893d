/*
 * Draws a small bar chart that switches between two months, to compare animations for changed
 * data. A button calls `next`, which renders `Bars` with the other month and the chosen animation
 * type. `Bars` keeps the previous picture and bars until the change is over, and either animates
 * both pictures as a whole or lets the single `Bar` objects supply their own effects. A second
 * drawing shows the text for an empty chart.
 */
import * as toolkit from 'kxs/kxplx-toolkit';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './animation.css';

interface Stage {
  readonly name: string;
  readonly amount: number;
  readonly color: string;
}

interface BarsOptions extends toolkit.BaseOptions {
  stages?: readonly Stage[];
}

const [QUALIFICATION, SURVEY, PROPOSAL, NEGOTIATION] = [
  { name: 'Qualification', amount: 215, color: 'var(--accent)' },
  { name: 'Site survey', amount: 432, color: 'var(--done)' },
  { name: 'Proposal', amount: 396, color: 'var(--wait)' },
  { name: 'Negotiation', amount: 242, color: 'var(--ink-2)' },
];
/**
 * The months differ in such a way that all kinds of change occur. Going from the first to the
 * second, Qualification shrinks from 215 to 120, Site survey disappears, Proposal moves up from
 * the third row to the second, and Negotiation is new.
 */
const MONTHS = [
  [QUALIFICATION, SURVEY, PROPOSAL],
  [{ ...QUALIFICATION, amount: 120 }, PROPOSAL, NEGOTIATION],
];
const EMPTY = 'This report is empty, because none of your team’s deals is older than the selected month.';
/**
 * The maximum has to be at least the largest amount, 432, or that bar would be wider than the
 * drawing. Rows of 40 with bars of 24 leave gaps of 16.
 */
const [MAX_AMOUNT, ROW, HEIGHT] = [450, 40, 24];

/**
 * Bar that grows out of the axis, moves to its new position when the data changes, and fades out when its stage is
 * removed.
 */
class Bar implements toolkit.Peer {
  readonly node: toolkit.Rect;
  readonly #stage: Stage;

  constructor(context: toolkit.Context, stage: Stage, index: number, width: number) {
    this.#stage = stage;
    // In a drawing that is 900 wide, an amount of 432 gives a bar of 432 / 450 * 900 = 864.
    this.node = new toolkit.Rect(context, 0, 0, (stage.amount / MAX_AMOUNT) * width, HEIGHT);
    this.node.setCornerRadius(4);
    this.node.setSolidFill(stage.color);
    this.node.setTranslateY(index * ROW);
  }

  /**
   * Identifies a stage across two renderings, so names must be unique within a month. An object
   * made anew for the same stage, such as the changed Qualification, still counts as the same bar.
   */
  getId(): string {
    return this.#stage.name;
  }

  animateInsert(handler: toolkit.DataAnimationHandler): void {
    const { node } = this;
    const effect = new toolkit.CustomAnimation(handler.getCtx(), node, handler.getAnimDur());
    // The final width is read here, before the next line sets the width to 0. In the opposite
    // order, the bar would grow from 0 to 0.
    effect.getAnimator().addProp(toolkit.Animator.TYPE_NUMBER, node, node.getWidth, node.setWidth, node.getWidth());
    node.setWidth(0);
    handler.add(effect, 2);
  }

  animateUpdate(handler: toolkit.DataAnimationHandler, { node: old }: Bar): void {
    const { node } = this;
    const effect = new toolkit.CustomAnimation(handler.getCtx(), node, handler.getAnimDur());
    const animator = effect.getAnimator();
    // The targets are this bar's own width and matrix. They must be registered before the old
    // bar's values are copied as the starting point. The matrix contains the vertical translation,
    // so this also covers a change of row.
    animator.addProp(toolkit.Animator.TYPE_NUMBER, node, node.getWidth, node.setWidth, node.getWidth());
    animator.addProp(toolkit.Animator.TYPE_MATRIX, node, node.getMatrix, node.setMatrix, node.getMatrix());
    node.setWidth(old.getWidth());
    node.setMatrix(old.getMatrix());
    handler.add(effect, 1);
  }

  animateDelete(handler: toolkit.DataAnimationHandler, container: toolkit.Container): void {
    // The old picture has already been taken out of the component at this point, so the bar needs
    // a new parent to be visible while it fades.
    container.addChild(this.node);
    handler.add(new toolkit.AnimFadeOut(handler.getCtx(), this.node, handler.getAnimDur()), 0);
  }
}

class Bars extends toolkit.BaseComponent<BarsOptions> {
  protected override readonly Defaults = new toolkit.BaseComponentDefaults<BarsOptions>({
    // `mirel` is the name of the theme.
    mirel: { animationDuration: 500, animationOnDisplay: 'zoom', animationOnDataChange: 'auto' },
  });
  /**
   * The bars of the latest rendering, which the next one compares with its own.
   */
  #bars: readonly Bar[] = [];
  #picture: toolkit.Container | undefined;

  /**
   * Builds a completely new picture each time instead of changing the existing bars. For
   * right-to-left text, the matrix turns x into width - x, so that the bars start at the right
   * edge: in a width of 400, 100 becomes 300.
   */
  override render(options?: BarsOptions, width = this.Width, height = this.Height): void {
    const context = this.getCtx();
    this.SetOptions(options);
    // Another button can be clicked while an animation is still running, so that one is stopped
    // before the bars are replaced.
    this.StopAnimation();
    [this.Width, this.Height] = [width, height];
    // The picture contains no text, so it can be mirrored.
    this.setMatrix(toolkit.Agent.isRightToLeft(context) ? new toolkit.Matrix(-1, 0, 0, 1, width, 0) : undefined);
    // Has to be read before the two fields are overwritten below.
    const old = { picture: this.#picture, bars: this.#bars };
    const picture = new toolkit.Container(context);
    this.#picture = picture;
    this.#bars = (this.Options.stages ?? []).map((stage, index) => new Bar(context, stage, index, width));
    for (const { node } of this.#bars) picture.addChild(node);
    this.addChild(picture);
    // Bars that fade out are drawn in front of the others until they are removed.
    const leavingBars = new toolkit.Container(context);
    this.addChild(leavingBars);
    // Without new options there is no animation, but the callback is still passed to tidy up. It
    // removes what the animation needs until its end, so nothing of this may be destroyed earlier.
    this.FinishRender(options && this.#createAnimation(old, picture, leavingBars), () => {
      // In the first rendering there is no old picture, hence the optional calls.
      for (const container of [old.picture, leavingBars]) {
        container?.removeFromParent();
        container?.destroy();
      }
    });
  }

  #createAnimation(
    old: { readonly picture: toolkit.Container | undefined; readonly bars: readonly Bar[] },
    picture: toolkit.Container,
    leavingBars: toolkit.Container,
  ): toolkit.Playable | undefined {
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const bounds = new toolkit.Rectangle(0, 0, this.Width, this.Height);
    const { BlackBoxAnimationHandler: whole } = toolkit;
    // The first rendering has nothing to compare with, so it uses the display animation, whatever
    // type was chosen for data changes.
    if (!old.picture) return whole.getInAnimation(this.getCtx(), animationOnDisplay, picture, bounds, 0.5);
    if (animationOnDataChange !== 'auto') {
      return whole.getCombinedAnimation(this.getCtx(), animationOnDataChange, old.picture, picture, bounds, 0.5);
    }
    // Otherwise the old bars would remain visible behind the new ones that are moving. The
    // whole-picture animations above need both pictures, so they return before this step.
    old.picture.removeFromParent();
    const handler = new toolkit.DataAnimationHandler(this.getCtx(), leavingBars);
    handler.constructAnimation(old.bars, this.#bars);
    return handler.getAnimation(true);
  }
}

/**
 * Only `auto` is handled bar by bar. The other types are passed on to the toolkit, which animates
 * the two pictures.
 */
const changes = {
  'Bar by bar': 'auto',
  Fade: 'alphaFade',
  'Slide left': 'slideToLeft',
  'Slide right': 'slideToRight',
  Zoom: 'zoom',
  'Without an animation': 'none',
};

export const piece: Piece = {
  title: 'Animation',
  render(host) {
    const drawing = make('div', { className: 'animation-sample' });
    const context = new toolkit.Context(drawing);
    const bars = new Bars(context);
    context.getStage().addChild(bars);
    let month = 0;
    const next = (animationOnDataChange: string) => {
      // Size and reading direction are read at each click, so a changed window takes effect with
      // the next rendering.
      const { clientWidth, clientHeight } = drawing;
      context.setReadingDirection(getComputedStyle(drawing).direction === 'rtl' ? 'rtl' : 'ltr');
      bars.render({ stages: MONTHS[month % MONTHS.length] ?? [], animationOnDataChange }, clientWidth, clientHeight);
      month++;
    };
    const buttons = Object.entries(changes).map(([name, type]) => button(name, () => next(type)));
    host.append(
      make('p', {
        className: 'workbench-note',
        textContent: 'Each button switches to the other month, with a different animation.',
      }),
      make('div', { className: 'workbench-row' }, ...buttons),
      drawing,
    );
    // Comes after the drawing has been added to the host, because an element outside the document
    // has a `clientWidth` of 0 and the bars would have no width.
    next('auto');
    const empty = make('div', { className: 'animation-sample' });
    host.append(make('h3', { textContent: 'Nothing to draw' }), empty);
    const emptyContext = new toolkit.Context(empty);
    const box = new toolkit.Rectangle(0, 0, empty.clientWidth, empty.clientHeight);
    const style = new toolkit.CSSStyle('font-size: 14px; color: var(--ink-2)');
    toolkit.BaseComponent.renderEmptyText(emptyContext.getStage(), EMPTY, box, undefined, style);
    // The component is destroyed before the context it was created with.
    return () => {
      bars.destroy();
      context.destroy();
      emptyContext.getStage().destroy();
      emptyContext.destroy();
    };
  },
};
