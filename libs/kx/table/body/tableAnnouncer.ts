import type { TableHost } from '../host.ts';
import type { AnnouncerPart } from '../parts.ts';

/** Tells those who hear the page where they are. */
export class TableAnnouncer implements AnnouncerPart {
  constructor(protected readonly host: TableHost) {}

  tellActive(): void {}

  clear(): void {}

  tellContext(): void {}

  announce(): void {}
}
