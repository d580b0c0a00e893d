/** A position in CSS pixels. y increases downward. Layouts change points in place. */
export class Point {
  x: number;
  y: number;

  constructor(x = 0, y = 0) {
    this.x = x;
    this.y = y;
  }
}
