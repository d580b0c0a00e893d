import { services } from 'vkcore';

/** Whether the company's application definition has such a type of record. */
export async function isKnownType(objectType: string): Promise<boolean> {
  return (await services.MetadataProvider.getInstance()).findType(objectType) !== undefined;
}
