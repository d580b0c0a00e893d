import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { Runtime } from '../../runtime/runtime.ts';

export interface EntityFieldMapping {
  /** Attribute with the key of a related record. */
  readonly id: string;
  /** Attribute with the name of the related record. */
  readonly name: string;
}

/** Provides the attributes with which records of each type refer to a related record. */
export class EntityFieldMappingWrapper {
  static async getInstance(): Promise<EntityFieldMappingWrapper> {
    return Runtime.current.get(EntityFieldMappingWrapper);
  }

  getMappingForResource(resource: string): EntityFieldMapping | undefined {
    const { entityFieldMapping = {} } = getLoadedDefinition() ?? {};
    return Object.hasOwn(entityFieldMapping, resource) ? entityFieldMapping[resource] : undefined;
  }
}
