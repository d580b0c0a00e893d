/**
 * Wraps the JSON description of a business unit in an object with getters, copying each member as
 * it is, without conversion or defaults.
 */
export interface ElasticBusinessUnitJson {
  readonly DefaultBUFlag?: boolean | string;
  readonly BUId?: number | string;
  readonly BUName?: string;
  readonly BusinessUnitId?: number | string;
  readonly Name?: string;
}

/** A business unit for which a user works. */
export class ElasticBusinessUnit {
  /**
   * Can be text as well as a boolean. Any non-empty text is truthy, even "false", so don't use it
   * directly as a condition.
   */
  readonly defaultBUFlag: boolean | string | undefined;
  readonly buId: number | string | undefined;
  readonly buName: string | undefined;
  /**
   * Kept apart from `buId`: neither fills in for the other if one is missing.
   */
  readonly businessUnitId: number | string | undefined;
  readonly name: string | undefined;

  constructor(json: ElasticBusinessUnitJson) {
    this.defaultBUFlag = json.DefaultBUFlag;
    this.buId = json.BUId;
    this.buName = json.BUName;
    this.businessUnitId = json.BusinessUnitId;
    this.name = json.Name;
  }

  getDefaultBUFlag(): boolean | string | undefined {
    return this.defaultBUFlag;
  }

  getBUId(): number | string | undefined {
    return this.buId;
  }

  getBUName(): string | undefined {
    return this.buName;
  }

  getBusinessUnitId(): number | string | undefined {
    return this.businessUnitId;
  }

  getName(): string | undefined {
    return this.name;
  }
}
