import { Point } from './point.ts';

/**
 * A box that is parallel to the axes. Layouts change its fields in place, for example to subtract the height of a title
 * from the available space. Its methods return new objects.
 */
export class Rectangle {
  x: number;
  y: number;
  w: number;
  h: number;

  constructor(x = 0, y = 0, w = 0, h = 0) {
    this.x = x;
    this.y = y;
    this.w = w;
    this.h = h;
  }

  clone(): Rectangle {
    return new Rectangle(this.x, this.y, this.w, this.h);
  }

  equals(other: Rectangle | undefined): boolean {
    return !!other && this.x === other.x && this.y === other.y && this.w === other.w && this.h === other.h;
  }

  getCenter(): Point {
    return new Point(this.x + this.w / 2, this.y + this.h / 2);
  }

  /** Points on the edges are inside. */
  containsPoint(x: number, y: number): boolean {
    return x >= this.x && x <= this.x + this.w && y >= this.y && y <= this.y + this.h;
  }

  /** Whether the boxes overlap. Boxes that only touch don't. */
  intersects(other: Rectangle): boolean {
    return (
      this.x < other.x + other.w && other.x < this.x + this.w && this.y < other.y + other.h && other.y < this.y + this.h
    );
  }

  /** Returns the smallest box around both. A box without any size also counts, with its position. */
  getUnion(other: Rectangle): Rectangle {
    const x = Math.min(this.x, other.x);
    const y = Math.min(this.y, other.y);
    const right = Math.max(this.x + this.w, other.x + other.w);
    const bottom = Math.max(this.y + this.h, other.y + other.h);
    return new Rectangle(x, y, right - x, bottom - y);
  }

  /** Returns the area that both share, or an empty box at the origin if they don't overlap. */
  getIntersection(other: Rectangle): Rectangle {
    if (!this.intersects(other)) return new Rectangle();
    const x = Math.max(this.x, other.x);
    const y = Math.max(this.y, other.y);
    const right = Math.min(this.x + this.w, other.x + other.w);
    const bottom = Math.min(this.y + this.h, other.y + other.h);
    return new Rectangle(x, y, right - x, bottom - y);
  }
}
