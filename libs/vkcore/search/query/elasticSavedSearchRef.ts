/** An entry in a list of saved searches. */
export class ElasticSavedSearchRef {
  constructor(
    readonly name: string,
    readonly queryUuid: string,
    readonly resource: string,
  ) {}

  getName(): string {
    return this.name;
  }

  getQueryUuid(): string {
    return this.queryUuid;
  }

  getResource(): string {
    return this.resource;
  }
}
