/*
 * Makes a random day of mishaps for a trial: the network, the phone, its storage, both clocks and
 * the server's answers can all go wrong. A single step rolls independent chances, so it may cause
 * several troubles or none. Faults that wait for a matching request are registered with the server
 * or the connection, and the functions that cancel them gather in one list. Ending the troubles
 * runs that list, so unused faults can't hit the requests that follow.
 */
import type { CrmServer, Fault } from 'crm-server';
import type { Random } from 'definition';
import type { TrialClock } from './trialClock.ts';
import type { TrialConnection } from './trialConnection.ts';
import type { TrialPhone } from './trialPhone.ts';

const writes = ['POST', 'PATCH', 'DELETE'] as const;
const root = '/crmRestApi/resources/*';
const saves = [
  `PATCH ${root}`,
  'POST /crmRestApi/resources/latest',
  'POST /crmRestApi/resources/latest/:type',
] as const;
const favorites = '* /mobileRestApi/favorites/*';

/** The answer of something between the phone and the server, such as a proxy. */
const page = {
  body: '<!doctype html><title>Please try again</title>',
  headers: { 'content-type': 'text/html' },
};

/** Everything that goes wrong on a salesperson's day. */
export class Faults {
  readonly #cancelFunctions: (() => void)[] = [];

  constructor(
    private readonly server: CrmServer,
    private readonly connection: TrialConnection,
    private readonly phone: TrialPhone,
    private readonly clock: TrialClock,
    private readonly random: Random,
  ) {}

  /**
   * The network toggles with a chance of 0.12 per call, so an offline phase lasts about eight
   * calls unless something else ends it.
   */
  next(): void {
    const { phone, random } = this;
    if (random.chance(0.12)) {
      if (phone.isOnline) phone.goOffline();
      else phone.goOnline();
    }
    if (random.chance(0.3)) this.#scheduleFault();
    if (random.chance(0.05)) this.#scheduleLateWrite();
    // Dies at a later database statement instead of at once, so the app can stop halfway through a
    // series of statements.
    if (random.chance(0.05)) phone.kill(random.integer(1, 40));
    if (random.chance(0.04)) this.#cancelFunctions.push(this.connection.slowNext(random.pick(writes)));
    // The two clocks are drawn separately, so they can drift apart, even in opposite directions
    // within one call.
    if (random.chance(0.05)) this.clock.jump(random.integer(-30, 30));
    if (random.chance(0.03)) this.connection.jumpServerClock(random.integer(-30, 30));
    // Storage fills rarely but is freed with a chance of 0.4, so it stays full for about two or
    // three calls.
    if (phone.room.isFull) {
      if (random.chance(0.4)) phone.room.makeRoom();
    } else if (random.chance(0.03)) phone.room.fillUp(() => random.chance(0.5));
  }

  /** The server processes the next create, but its answer gets lost. */
  loseCreate(): void {
    this.#cancelFunctions.push(this.server.fail({ on: `POST ${root}`, drop: 'after the work' }));
  }

  end(): void {
    // `splice(0)` empties the list while handing over its contents, so a second call cancels
    // nothing twice.
    for (const cancel of this.#cancelFunctions.splice(0)) cancel();
    this.phone.room.makeRoom();
  }

  #scheduleFault(): void {
    const on = `${this.random.pick(writes)} ${root}`;
    // The whole list is built before one entry is picked, so the random `times` are drawn even for
    // entries that lose. An answer lost after the work takes two of the 22 places.
    this.#cancelFunctions.push(
      this.server.fail(
        this.random.pick<Fault>([
          { on, drop: 'before the work' },
          { on, drop: 'after the work' },
          { on, drop: 'after the work' },
          { on, malformed: true },
          { on, status: 412, times: this.random.integer(1, 3) },
          { on, status: 500 },
          { on, ...page, status: 500 },
          { on, ...page, status: 502 },
          { on, ...page, status: 429, times: this.random.integer(1, 3) },
          { on, status: 504 },
          { on, status: 404 },
          // The session has expired until the user signs in again.
          { on: `* ${root}`, status: 401, times: this.random.integer(1, 8) },
          // Not for method calls and favorites: any successful answer confirms these.
          { on: this.random.pick(saves), status: 200, body: {} },
          { on, status: 200, body: '<title>Hotel</title>', headers: { 'content-type': 'application/json' } },
          { on: `PATCH ${root}`, status: 204 },
          { on: `GET ${root}`, status: 200, body: {} },
          { on: `GET ${root}`, status: 404 },
          { on: favorites, drop: 'before the work' },
          { on: favorites, drop: 'after the work' },
          { on: favorites, ...page, status: 200 },
          { on: `GET ${root}`, status: 500 },
          { on: `GET ${root}`, drop: 'before the work' },
        ]),
      ),
    );
  }

  /** The phone goes offline, or dies, while a slow server is still working. */
  #scheduleLateWrite(): void {
    // The mishap is drawn now but runs later, when the connection calls it during the delayed
    // write.
    const mishap = this.random.chance(0.3) ? () => this.phone.kill() : () => this.phone.goOffline();
    this.#cancelFunctions.push(this.connection.delayNext(this.random.pick(writes), mishap));
  }
}
