import type { AttributeJson, AttributePropertiesJson, AttributeValue } from './definitionJson.ts';
import { Lov } from './lov.ts';

/** Whether attributes of this type contain numbers, which includes numeric keys. */
export const holdsNumbers = (type: string | undefined): boolean => type === 'integer' || type === 'number';

/** An attribute of a type, shared by the type and all its shapes. */
export class Attribute {
  readonly name: string;
  readonly type: string;
  readonly label: string | undefined;
  readonly mandatory: boolean;
  readonly mandatoryInConversation: boolean;
  readonly updatable: boolean;
  readonly updatableExpression: string | undefined;
  readonly nullable: boolean;
  readonly defaultValue: AttributeValue | undefined;
  readonly clientDefaultValue: AttributeValue | undefined;
  readonly hasDefaultValueExpression: boolean;
  readonly lov: Lov | undefined;
  readonly isLov: boolean;
  readonly properties: AttributePropertiesJson;
  /** Depth in the tree of dependent attributes. */
  level = 0;

  constructor(json: AttributeJson) {
    this.name = json.name;
    this.type = json.type;
    this.label = json.label;
    this.mandatory = json.mandatory ?? false;
    this.mandatoryInConversation = json.mandatoryInConversation ?? false;
    this.updatable = json.updatable ?? true;
    this.updatableExpression = json.updatableExpression;
    this.nullable = json.nullable ?? true;
    this.defaultValue = json.defaultValue;
    this.clientDefaultValue = json.clientDefaultValue;
    this.hasDefaultValueExpression = json.hasDefaultValueExpression ?? false;
    this.properties = json.properties ?? {};
    this.lov = json.lov && new Lov(json.lov, this.getParentLov());
    this.isLov = this.lov !== undefined;
  }

  getName(): string {
    return this.name;
  }

  getType(): string {
    return this.type;
  }

  getLabel(): string | undefined {
    return this.label;
  }

  getUpdatable(): boolean {
    return this.updatable;
  }

  getUpdatableExpression(): string | undefined {
    return this.updatableExpression;
  }

  getDefaultValue(): AttributeValue | undefined {
    return this.defaultValue;
  }

  getClientDefaultValue(): AttributeValue | undefined {
    return this.clientDefaultValue;
  }

  getLov(): Lov | undefined {
    return this.lov;
  }

  /** Value of new records that the user can replace or remove. */
  get initialValue(): AttributeValue | undefined {
    return this.clientDefaultValue ?? this.defaultValue;
  }

  /** Returns the attribute whose value selects this one's list of values. */
  getParentLov(): string | undefined {
    return this.properties.CascadingParentChoiceList || undefined;
  }

  /** Returns the names of the attributes that this one depends on, separated by commas. */
  getAttributeDependencies(): string | undefined {
    return this.properties.Dependencies || undefined;
  }

  getProperties(): AttributePropertiesJson {
    return this.properties;
  }

  setLevel(level: number): void {
    this.level = level;
  }
}
