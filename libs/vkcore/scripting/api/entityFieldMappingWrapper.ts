import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { Runtime } from '../../runtime/runtime.ts';

export interface EntityFieldMapping {
  /** The attribute that holds a related record's key. */
  readonly id: string;
  /** The one that holds what users call it. */
  readonly name: string;
}

/** By which attributes the records of each type name a related record. */
export class EntityFieldMappingWrapper {
  static async getInstance(): Promise<EntityFieldMappingWrapper> {
    return Runtime.current.get(EntityFieldMappingWrapper);
  }

  getMappingForResource(resource: string): EntityFieldMapping | undefined {
    const { entityFieldMapping = {} } = getLoadedDefinition() ?? {};
    return Object.hasOwn(entityFieldMapping, resource) ? entityFieldMapping[resource] : undefined;
  }
}
