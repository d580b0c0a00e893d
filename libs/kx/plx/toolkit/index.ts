export { Dimension } from '../geom/dimension.ts';
export { ToolkitMath as Math } from '../geom/math.ts';
export { Matrix, type MatrixComponents } from '../geom/matrix.ts';
export { Point } from '../geom/point.ts';
export { Rectangle } from '../geom/rectangle.ts';
export { ColorUtils, type SvgPaint } from '../style/colorUtils.ts';
export { Cache } from '../util/cache.ts';
