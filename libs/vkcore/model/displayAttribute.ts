/*
 * Copies one display attribute entry of a type's JSON into an object whose values can be read as
 * fields or through getters; neither way converts anything.
 */
import type { DisplayAttributeJson } from './definitionJson.ts';

/** An attribute that represents the record where there is little space. */
export class DisplayAttribute {
  readonly id: string;
  /**
   * Wider than the JSON's "primary" or "secondary", so the compiler won't catch a misspelled
   * comparison.
   */
  readonly importance: string | undefined;
  readonly prefix: string | undefined;
  readonly suffix: string | undefined;
  readonly displayType: string | undefined;

  constructor(json: DisplayAttributeJson) {
    this.id = json.id;
    this.importance = json.importance;
    // Stays undefined if the JSON has none, with no empty text as default.
    this.prefix = json.prefix;
    this.suffix = json.suffix;
    this.displayType = json.displayType;
  }

  getId(): string {
    return this.id;
  }

  getImportance(): string | undefined {
    return this.importance;
  }

  getPrefix(): string | undefined {
    return this.prefix;
  }

  getSuffix(): string | undefined {
    return this.suffix;
  }

  getDisplayType(): string | undefined {
    return this.displayType;
  }
}
