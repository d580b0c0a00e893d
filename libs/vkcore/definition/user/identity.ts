import { currentConnection } from '../../connection/connection.ts';

/** Tells users apart: two servers may each have one of that name. */
export function identityOf(userName: string): string {
  return `${userName.toLowerCase()}@${currentConnection().host}`;
}
