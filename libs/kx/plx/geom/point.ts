/** A position in CSS pixels; y grows downwards. Layouts change it in place. */
export class Point {
  x: number;
  y: number;

  constructor(x = 0, y = 0) {
    this.x = x;
    this.y = y;
  }
}
