/** Defines which records of another type belong to a record of this type. */
export class RelationshipDefinition {
  name = '';
  sourceKey = '';
  targetKey = '';
  type: string | undefined;

  getName(): string {
    return this.name;
  }

  setName(name: string): void {
    this.name = name;
  }

  getSourceKey(): string {
    return this.sourceKey;
  }

  setSourceKey(sourceKey: string): void {
    this.sourceKey = sourceKey;
  }

  getTargetKey(): string {
    return this.targetKey;
  }

  setTargetKey(targetKey: string): void {
    this.targetKey = targetKey;
  }

  getType(): string | undefined {
    return this.type;
  }

  setType(type: string | undefined): void {
    this.type = type;
  }
}
