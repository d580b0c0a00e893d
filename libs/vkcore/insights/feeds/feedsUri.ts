/*
 * Builds a feed's address once, in the constructor, so the time in it is that of construction. The
 * endpoint and `extraQuery` are inserted as they are, while the other texts are encoded.
 */
import type { FeedKind } from '../queries.ts';

export const FeedsApiType = { Todo: 'todo', History: 'history' } as const satisfies Record<string, FeedKind>;

const quoted = (text: string) => `%27${encodeURIComponent(text).replaceAll("'", '%27')}%27`;

/** The address of one feed of one record. */
export class FeedsUri {
  readonly #uri: string;

  /** `extraQuery` begins with "&", and is encoded already. */
  constructor(
    endpoint: string,
    limit: number,
    resource: string,
    id: string | number,
    kind: FeedKind,
    keywords: readonly string[] = [],
    extraQuery = '',
  ) {
    const path = [resource, id, kind].map(encodeURIComponent).join('/');
    const keyword = keywords.length > 0 ? `&keyword=${quoted(keywords.join(' '))}` : '';
    this.#uri = `${endpoint}/${path}?limit=${limit}&now=${quoted(new Date().toISOString())}&sort=sortDate${keyword}${extraQuery}`;
  }

  getUri(): string {
    return this.#uri;
  }
}
