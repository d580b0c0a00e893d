import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

/** For applications that get converters and validators by name from the framework's namespace. */
export function publish(members: Readonly<Record<string, unknown>>): void {
  for (const [name, member] of Object.entries(members)) _registerLegacyNamespaceProp(name, member);
}
