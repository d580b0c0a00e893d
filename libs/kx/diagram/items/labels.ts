/*
 * Creates the text of a node or link and keeps it where the layout wants it. The constructor adds
 * the text to the item and measures it. Later, `place` takes alignment, position and rotation from
 * the layout record and turns them into the matrix of the text. `getBox` computes the occupied
 * area from the same stored values, so it has nothing to return before `place` has run.
 */
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { MultilineText } from '../../plx/text/multilineText.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { DiagramStyle } from '../diagramOptions.ts';
import type { LayoutItem, LayoutPoint } from '../layout/layoutItem.ts';
import { getLabelBox } from '../layout/routes.ts';

/** Adds the label of a node or link. If its style has a width, longer text is truncated or wrapped. */
function createLabel(item: Container, text: string | undefined, style: DiagramStyle | undefined): TextNode | undefined {
  if (!text) return undefined;
  const context = item.getCtx();
  const css = style instanceof CSSStyle ? style : new CSSStyle(style);
  const isMultiline = text.indexOf('\n') > 0;
  const label = isMultiline
    ? new MultilineText(context, text, 0, 0, undefined, true)
    : new OutputText(context, text, 0, 0);
  label.setCSSStyle(css);
  if (Agent.isRightToLeft(context)) label.alignRight();
  else label.alignLeft();
  label.alignTop();
  label.setMouseEnabled(true);
  // The maximum width takes precedence over the width. Without either, the text is added at its
  // full length.
  const limit = css.getMaxWidth() ?? css.getWidth();
  if (limit === undefined) {
    item.addChild(label);
    return label;
  }
  const width = CSSStyle.toNumber(limit);
  // Zero, a negative number and NaN all fail the comparison, so the item then has no label.
  return width > 0 && TextUtils.fitText(label, width, Number.POSITIVE_INFINITY, item) ? label : undefined;
}

/** Label of a node or link, and its position in the layout. */
export class ItemLabel {
  readonly node: TextNode | undefined;
  /** Relative to the label's position. */
  bounds: Rectangle | undefined;
  #position: LayoutPoint | undefined;
  #angle: number | undefined;
  #rotationPoint: LayoutPoint | undefined;

  constructor(item: Container, text: string | undefined, style: DiagramStyle | undefined) {
    this.node = createLabel(item, text, style);
    this.bounds = this.node?.getDimensions();
  }

  /** The origin is the item's position in the layout. */
  place(record: LayoutItem, origin: LayoutPoint): void {
    const position = record.getLabelPosition();
    const { node } = this;
    if (!node || !position) return;
    const [halign, valign] = [record.getLabelHalign(), record.getLabelValign()];
    if (halign) node.setHorizAlignment(halign);
    if (valign) node.setVertAlignment(valign === 'baseline' ? 'auto' : valign);
    // Alignment moves the text relative to its origin, so the bounds measured in the constructor
    // no longer apply.
    if (halign || valign) this.bounds = node.getDimensions();
    // Converts to the item's coordinates: a label at 120, 45 in an item at 100, 40 gets 20, 5.
    this.#position = { x: position.x - origin.x, y: position.y - origin.y };
    this.#angle = record.getLabelRotationAngle();
    this.#rotationPoint = record.getLabelRotationPoint();
    const { x: px, y: py } = this.#rotationPoint ?? { x: 0, y: 0 };
    // The rotation point is relative to the label, so the rotation has to come before the move to
    // the label's position.
    const rotation = this.#angle
      ? new Matrix().translate(-px, -py).rotate(this.#angle).translate(px, py)
      : new Matrix();
    node.setMatrix(rotation.translate(this.#position.x, this.#position.y));
  }

  /** In the coordinates of the item. Undefined until the label has a position. */
  getBox(): Rectangle | undefined {
    return this.bounds && this.#position && getLabelBox(this.bounds, this.#position, this.#angle, this.#rotationPoint);
  }
}
