import type { LovJson } from './definitionJson.ts';

/** Maps an attribute of the chosen item to the attribute of the record that it fills. */
export class LovAtttributeMap {
  readonly source: string;
  readonly target: string;

  constructor(json: { readonly source: string; readonly target: string }) {
    this.source = json.source;
    this.target = json.target;
  }

  getSource(): string {
    return this.source;
  }

  getTarget(): string {
    return this.target;
  }
}

/** A step in the path to a list of values that is nested in other resources. */
export class LovResourcePathEntry {
  readonly resource: string;
  declare readonly filter?: string;

  constructor(json: { readonly resource: string; readonly filter?: string }) {
    this.resource = json.resource;
    if (json.filter !== undefined) this.filter = json.filter;
  }

  getResource(): string {
    return this.resource;
  }

  getFilter(): string | undefined {
    return this.filter;
  }
}

/** The list of values for an attribute. */
export class Lov {
  readonly childRef: string | undefined;
  readonly childRefForCreate: string | undefined;
  readonly attributeMap: readonly LovAtttributeMap[];
  readonly displayAttributes: readonly string[];
  declare readonly lovResourcePath?: readonly LovResourcePathEntry[];

  constructor(
    json: LovJson,
    /** The attribute whose value selects the list. */
    readonly parentLov?: string,
  ) {
    this.childRef = json.childRef;
    this.childRefForCreate = json.childRefForCreate;
    this.attributeMap = (json.attributeMap ?? []).map((entry) => new LovAtttributeMap(entry));
    this.displayAttributes = json.displayAttributes ?? [];
    if (json.lovResourcePath) {
      this.lovResourcePath = json.lovResourcePath.map((entry) => new LovResourcePathEntry(entry));
    }
  }

  getChildRef(): string | undefined {
    return this.childRef;
  }

  getChildRefForCreate(): string | undefined {
    return this.childRefForCreate;
  }

  getAttributeMap(): readonly LovAtttributeMap[] {
    return this.attributeMap;
  }

  getDisplayAttributes(): readonly string[] {
    return this.displayAttributes;
  }

  getLovResourcePath(): readonly LovResourcePathEntry[] | undefined {
    return this.lovResourcePath;
  }

  getParentLov(): string | undefined {
    return this.parentLov;
  }
}

/** The chosen item of a list of values. */
export class LovSelection {
  constructor(
    readonly selectedCode?: unknown,
    readonly selectedMeaning?: unknown,
  ) {}

  getSelectedCode(): unknown {
    return this.selectedCode;
  }

  getSelectedMeaning(): unknown {
    return this.selectedMeaning;
  }
}
