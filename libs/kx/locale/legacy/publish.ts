import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

/** For pages that find converters and validators by name on the framework's namespace. */
export function publish(members: Readonly<Record<string, unknown>>): void {
  for (const [name, member] of Object.entries(members)) _registerLegacyNamespaceProp(name, member);
}
