import { createType } from '../model/buildType.ts';
import type { ShapeView, TypeLibraryJson } from '../model/definitionJson.ts';
import { getObjectIndiciesForType } from '../model/describe.ts';
import type { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
import type { TypeDefinition } from '../model/typeDefinition.ts';
import { Runtime } from '../runtime/runtime.ts';
import { getLoadedDefinition } from './loadedDefinition.ts';
import { MetadataProviderFactory } from './metadataProviderFactory.ts';

/**
 * The types of the current application definition. Each is created on its first use, and cached until the definition
 * changes.
 */
export class MetadataProvider {
  #library: TypeLibraryJson | undefined;
  readonly #types = new Map<string, TypeDefinition | undefined>();
  readonly #indices = new Map<string, ReadonlyMap<string, string>>();

  /** Waits until there is an application definition. */
  static async getInstance(): Promise<MetadataProvider> {
    if (!getLoadedDefinition()) await MetadataProviderFactory.getInstance();
    return Runtime.current.get(MetadataProvider);
  }

  /** Undefined if the definition has no such type. */
  async getType(resourceName: string): Promise<TypeDefinition | undefined> {
    return this.findType(resourceName);
  }

  /** Same as `getType`. */
  async getTypeDefinition(resourceName: string): Promise<TypeDefinition | undefined> {
    return this.findType(resourceName);
  }

  /** Finds a shape by its id, which is unique among all types. Also accepts an object with this id. */
  async getShapeType(shape: string | { readonly id: string }): Promise<ShapedTypeDefinition | undefined> {
    const id = typeof shape === 'string' ? shape : shape.id;
    const owner = this.#currentLibrary()?.types.find(({ type }) => type.shapes.some((json) => json.id === id));
    return owner && this.findType(owner.type.resourceName)?.shapeTypes.get(id);
  }

  async getShapeTypeByViewType(resourceName: string, viewType: string): Promise<ShapedTypeDefinition | undefined> {
    return this.findShape(resourceName, viewType);
  }

  /** Returns the attributes that local queries use, with their types. */
  async getObjectIndicies(resourceName: string): Promise<ReadonlyMap<string, string>> {
    const type = this.findType(resourceName);
    let indices = this.#indices.get(resourceName);
    if (!indices) {
      indices = type?.typeDef ? getObjectIndiciesForType(type.typeDef, type) : new Map();
      this.#indices.set(resourceName, indices);
    }
    return indices;
  }

  findType(resourceName: string): TypeDefinition | undefined {
    const library = this.#currentLibrary();
    if (library && !this.#types.has(resourceName)) this.#types.set(resourceName, createType(resourceName, library));
    return this.#types.get(resourceName);
  }

  /** Types without an "edit" shape use their "detail" shape for editing. */
  findShape(resourceName: string, viewType: string): ShapedTypeDefinition | undefined {
    const shapes = [...(this.findType(resourceName)?.shapeTypes.values() ?? [])];
    const shapeFor = (view: ShapeView | string) => shapes.find((shape) => shape.viewType === view);
    return shapeFor(viewType) ?? (viewType === 'edit' ? shapeFor('detail') : undefined);
  }

  #currentLibrary(): TypeLibraryJson | undefined {
    const library = getLoadedDefinition()?.typeLib;
    if (library !== this.#library) {
      this.#library = library;
      this.#types.clear();
      this.#indices.clear();
    }
    return library;
  }
}
