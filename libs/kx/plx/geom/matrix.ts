import { Point } from './point.ts';

/**
 * Translation x and y, scale x and y, and rotation in radians. `Matrix._DECOMP_TX` and the constants after it are the
 * indexes.
 */
export type MatrixComponents = [tx: number, ty: number, sx: number, sy: number, rotation: number];

/**
 * An immutable affine transform: (x, y) becomes (a·x + b·y + tx, c·x + d·y + ty). In SVG, b and c are swapped, so use
 * `toSvg` for attributes. A positive angle rotates clockwise on the screen.
 */
export class Matrix {
  static readonly _DECOMP_TX = 0;
  static readonly _DECOMP_TY = 1;
  static readonly _DECOMP_SX = 2;
  static readonly _DECOMP_SY = 3;
  static readonly _DECOMP_R = 4;

  readonly a: number;
  readonly b: number;
  readonly c: number;
  readonly d: number;
  readonly tx: number;
  readonly ty: number;

  constructor(a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0) {
    this.a = a;
    this.b = b;
    this.c = c;
    this.d = d;
    this.tx = tx;
    this.ty = ty;
  }

  /** Returns a transform that scales, then rotates, then translates. */
  static _recompose([tx, ty, sx, sy, rotation]: Readonly<MatrixComponents>): Matrix {
    const cos = Math.cos(rotation);
    const sin = Math.sin(rotation);
    return new Matrix(sx * cos, -sy * sin, sx * sin, sy * cos, tx, ty);
  }

  /**
   * Returns the components from which `_recompose` creates this transform. Shear is lost, and so is the rotation of a
   * transform that scales both axes to zero.
   */
  _decompose(): MatrixComponents {
    const { a, b, c, d, tx, ty } = this;
    if (b === 0 && c === 0) return [tx, ty, a, d, 0];
    const sx = Math.hypot(a, c);
    return sx === 0
      ? [tx, ty, 0, Math.hypot(b, d), Math.atan2(-b, d)]
      : [tx, ty, sx, (a * d - b * c) / sx, Math.atan2(c, a)];
  }

  getA(): number {
    return this.a;
  }

  getB(): number {
    return this.b;
  }

  getC(): number {
    return this.c;
  }

  getD(): number {
    return this.d;
  }

  getTx(): number {
    return this.tx;
  }

  getTy(): number {
    return this.ty;
  }

  /** Returns a transform that applies this one first, then the other one. */
  concat(other: Matrix): Matrix {
    const { a, b, c, d, tx, ty } = this;
    return new Matrix(
      a * other.a + c * other.b,
      b * other.a + d * other.b,
      a * other.c + c * other.d,
      b * other.c + d * other.d,
      tx * other.a + ty * other.b + other.tx,
      tx * other.c + ty * other.d + other.ty,
    );
  }

  translate(dx: number, dy: number): Matrix {
    return new Matrix(this.a, this.b, this.c, this.d, this.tx + dx, this.ty + dy);
  }

  /** Scales around the point (`ox`, `oy`), which doesn't move. */
  scale(sx: number, sy: number, ox = 0, oy = 0): Matrix {
    return this.concat(new Matrix(sx, 0, 0, sy, ox - sx * ox, oy - sy * oy));
  }

  /** Rotates around the origin. The angle is in radians. */
  rotate(angle: number): Matrix {
    const cos = Math.cos(angle);
    const sin = Math.sin(angle);
    return this.concat(new Matrix(cos, -sin, sin, cos));
  }

  /** Returns the inverse transform. Its numbers aren't finite if this transform scales an axis to zero. */
  invert(): Matrix {
    const { a, b, c, d, tx, ty } = this;
    const determinant = a * d - b * c;
    return new Matrix(
      d / determinant,
      -b / determinant,
      -c / determinant,
      a / determinant,
      (b * ty - d * tx) / determinant,
      (c * tx - a * ty) / determinant,
    );
  }

  transformPoint({ x, y }: Readonly<Point>): Point {
    return new Point(this.a * x + this.b * y + this.tx, this.c * x + this.d * y + this.ty);
  }

  isIdentity(): boolean {
    return this.a === 1 && this.b === 0 && this.c === 0 && this.d === 1 && this.tx === 0 && this.ty === 0;
  }

  equals(other: Matrix | undefined): boolean {
    return (
      !!other &&
      this.a === other.a &&
      this.b === other.b &&
      this.c === other.c &&
      this.d === other.d &&
      this.tx === other.tx &&
      this.ty === other.ty
    );
  }

  /** Returns the value for the attributes `transform`, `patternTransform` and `gradientTransform`. */
  toSvg(): string {
    return `matrix(${this.a},${this.c},${this.b},${this.d},${this.tx},${this.ty})`;
  }
}
