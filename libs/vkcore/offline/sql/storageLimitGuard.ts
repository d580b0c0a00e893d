import type { StorageUse } from './storage.ts';

/**
 * For methods that keep what the server can send again: they do nothing and return undefined once the database takes
 * all the room that the user lets it take. What the user wrote is never guarded.
 */
export function StorageLimitGuard<This extends { readonly storage: StorageUse }, Args extends unknown[], Result>(
  method: (this: This, ...args: Args) => Promise<Result | undefined>,
  _context: ClassMethodDecoratorContext<This>,
) {
  return async function (this: This, ...args: Args): Promise<Result | undefined> {
    const { storage } = this;
    const [size, limit] = await Promise.all([storage.getCurrentDatabaseSize(), storage.getMaximumStorageLimit()]);
    return size >= limit ? undefined : method.apply(this, args);
  };
}
