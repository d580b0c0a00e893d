/** A size in CSS pixels. */
export class Dimension {
  w: number;
  h: number;

  constructor(w = 0, h = 0) {
    this.w = w;
    this.h = h;
  }
}
