/** Properties of a parameter. Sort and distance parameters use those from `attribute` on. */
export interface QueryParamValues {
  readonly id?: string;
  readonly operator?: string;
  readonly value?: unknown;
  readonly conjunction?: string;
  readonly attribute?: string;
  readonly direction?: string;
  readonly distanceUnit?: string;
  readonly distance?: number;
  readonly latitude?: number;
  readonly longitude?: number;
}

/** A condition, a sort order or a distance in a query. */
export class QueryParam {
  readonly id: string;
  /**
   * If undefined, `toRestQuery` compares with "equals". For a list as value,
   * `calculateQBEQuerySet` uses "in" instead of this operator.
   */
  readonly operator: string | undefined;
  /**
   * The parameter's own value, which `calculateQueryMap` uses if the caller gives none. Null and
   * false count as no value and drop the condition, but 0 is kept.
   */
  readonly value: unknown;
  /**
   * "or", in upper or lower case, joins the condition to the one before it: A, B with "or", C
   * becomes (A or B) and C.
   */
  readonly conjunction: string | undefined;
  readonly attribute: string | undefined;
  readonly direction: string | undefined;
  readonly distanceUnit: string | undefined;
  readonly distance: number | undefined;
  readonly latitude: number | undefined;
  readonly longitude: number | undefined;

  constructor(values: QueryParamValues) {
    // Parameters without an id all get the same one, so they would share a single entry in a map
    // by id.
    this.id = values.id ?? '';
    this.operator = values.operator;
    this.value = values.value;
    this.conjunction = values.conjunction;
    this.attribute = values.attribute;
    this.direction = values.direction;
    this.distanceUnit = values.distanceUnit;
    this.distance = values.distance;
    this.latitude = values.latitude;
    this.longitude = values.longitude;
  }

  getId(): string {
    return this.id;
  }

  getOperator(): string | undefined {
    return this.operator;
  }

  getValue(): unknown {
    return this.value;
  }

  getConjunction(): string | undefined {
    return this.conjunction;
  }
}
