/*
 * Holds one link of a resource as a read-only object, copied field by field from its JSON.
 */
import type { LinkJson } from './definitionJson.ts';

export class Link {
  readonly rel: string;
  readonly kind: string | undefined;
  readonly href: string;
  readonly name: string | undefined;
  /**
   * `declare` creates no field, so a link without properties lacks this key altogether, whereas
   * `kind` and `name` exist even when undefined.
   */
  declare readonly properties?: Readonly<Record<string, unknown>>;

  constructor(json: LinkJson) {
    this.rel = json.rel;
    this.kind = json.kind;
    this.href = json.href;
    this.name = json.name;
    if (json.properties) this.properties = json.properties;
  }

  getRelationship(): string {
    return this.rel;
  }

  getKind(): string | undefined {
    return this.kind;
  }

  getHref(): string {
    return this.href;
  }

  getName(): string | undefined {
    return this.name;
  }

  getProperties(): Readonly<Record<string, unknown>> | undefined {
    return this.properties;
  }
}
