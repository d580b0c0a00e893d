import { arcTo, closePath, horizontalLineTo, lineTo, moveTo, verticalLineTo } from './pathBuilders.ts';

interface Corner {
  readonly rx: number;
  readonly ry: number;
}

type Corners<Value> = readonly [topLeft: Value, topRight: Value, bottomRight: Value, bottomLeft: Value];

const QUARTER = Math.PI / 2;

/** Draws clockwise from the upper left. A radius is at most half of its side. */
function drawRectangle(x: number, y: number, w: number, h: number, corners: Corners<Corner>): string {
  const limitRadius = ({ rx, ry }: Corner): Corner => ({ rx: Math.min(rx, w / 2), ry: Math.min(ry, h / 2) });
  const [topLeft, topRight, bottomRight, bottomLeft] = corners;
  const [first, second, third, fourth] = [
    limitRadius(topLeft),
    limitRadius(topRight),
    limitRadius(bottomRight),
    limitRadius(bottomLeft),
  ];
  const [right, bottom] = [x + w, y + h];
  const drawCorner = ({ rx, ry }: Corner, toX: number, toY: number) => arcTo(rx, ry, QUARTER, 1, toX, toY);
  return [
    moveTo(x + first.rx, y),
    lineTo(right - second.rx, y),
    drawCorner(second, right, y + second.ry),
    lineTo(right, bottom - third.ry),
    drawCorner(third, right - third.rx, bottom),
    lineTo(x + fourth.rx, bottom),
    drawCorner(fourth, x, bottom - fourth.ry),
    lineTo(x, y + first.ry),
    drawCorner(first, x + first.rx, y),
    closePath(),
  ].join('');
}

/** Returns the path data of a rectangle with a separate radius for each corner. */
export function roundedRectangle(
  x: number,
  y: number,
  w: number,
  h: number,
  topLeft: number,
  topRight: number,
  bottomRight: number,
  bottomLeft: number,
): string {
  const round = (radius: number): Corner => {
    const limitedRadius = Math.min(radius, w / 2, h / 2);
    return { rx: limitedRadius, ry: limitedRadius };
  };
  return drawRectangle(x, y, w, h, [round(topLeft), round(topRight), round(bottomRight), round(bottomLeft)]);
}

/** Assigns one to four items to the corners, as in CSS. Returns undefined for any other number of items. */
function assignToCorners(text: string): Corners<string> | undefined {
  const [topLeft, topRight = topLeft, bottomRight = topLeft, bottomLeft = topRight, ...others] = text
    .trim()
    .split(/\s+/);
  return topLeft && topRight && bottomRight && bottomLeft && others.length === 0
    ? [topLeft, topRight, bottomRight, bottomLeft]
    : undefined;
}

/**
 * Returns the path data of a rectangle with a CSS "border-radius". Percentages refer to `reference`. With "auto" or an
 * invalid text, every corner gets the default.
 */
export function rectangleWithBorderRadius(
  x: number,
  y: number,
  w: number,
  h: number,
  borderRadius: string | undefined,
  reference: number,
  defaultItem: string,
): string {
  if (!borderRadius || borderRadius === '0') {
    return [moveTo(x, y), horizontalLineTo(x + w), verticalLineTo(y + h), horizontalLineTo(x), closePath()].join('');
  }
  const [horizontalRadii = '', verticalRadii = horizontalRadii] =
    borderRadius === 'auto' ? [''] : borderRadius.split('/');
  const defaults: Corners<string> = [defaultItem, defaultItem, defaultItem, defaultItem];
  const [widths, heights] = [assignToCorners(horizontalRadii) ?? defaults, assignToCorners(verticalRadii) ?? defaults];
  const radius = (item: string) => {
    const size = Number.parseFloat(item) || 0;
    return Math.max(0, item.endsWith('%') ? (size / 100) * reference : size);
  };
  const corner = (index: 0 | 1 | 2 | 3): Corner => ({ rx: radius(widths[index]), ry: radius(heights[index]) });
  return drawRectangle(x, y, w, h, [corner(0), corner(1), corner(2), corner(3)]);
}
