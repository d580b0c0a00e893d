/** Refers to a shape, and a query to run on it. */
export class ShapeQueryRef {
  readonly id: string;
  readonly shapeType: string;
  readonly queryName: string;

  constructor(json: { readonly id: string; readonly shapeType: string; readonly queryName: string }) {
    this.id = json.id;
    this.shapeType = json.shapeType;
    this.queryName = json.queryName;
  }

  getId(): string {
    return this.id;
  }

  getShapeType(): string {
    return this.shapeType;
  }

  getQueryName(): string {
    return this.queryName;
  }
}
