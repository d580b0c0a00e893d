/** Shadow behind a node, moved by `dx` and `dy`. The larger `stdDeviation`, the softer the shadow. */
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
