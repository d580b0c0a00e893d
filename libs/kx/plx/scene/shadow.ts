/** Falls by `dx` and `dy` behind a node; `stdDeviation` tells how soft it is. */
export class Shadow {
  readonly dx: number;
  readonly dy: number;
  readonly stdDeviation: number;
  readonly floodColor: string;

  constructor(dx: number, dy: number, stdDeviation: number, floodColor: string) {
    this.dx = dx;
    this.dy = dy;
    this.stdDeviation = stdDeviation;
    this.floodColor = floodColor;
  }
}
