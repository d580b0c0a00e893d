import type { CrmServer, Fault } from 'crm-server';
import type { Random } from 'definition';
import type { Line } from './line.ts';
import type { TrialPhone } from './trialPhone.ts';

const writes = ['POST', 'PATCH', 'DELETE'] as const;
const root = '/crmRestApi/resources/*';
const favorites = '* /mobileRestApi/favorites/*';

/** What goes wrong on a salesperson's day. */
export class Troubles {
  readonly #orders: (() => void)[] = [];

  constructor(
    private readonly server: CrmServer,
    private readonly line: Line,
    private readonly phone: TrialPhone,
    private readonly random: Random,
  ) {}

  next(): void {
    if (this.random.chance(0.12)) {
      if (this.phone.isOnline) this.phone.goOffline();
      else this.phone.goOnline();
    }
    if (this.random.chance(0.3)) this.#orderFault();
    if (this.random.chance(0.05)) this.#orderLateWrite();
    if (this.random.chance(0.05)) this.phone.kill(this.random.whole(1, 40));
  }

  /** The server does the next create, and nobody hears of it. */
  loseCreate(): void {
    this.#orders.push(this.server.fail({ on: `POST ${root}`, drop: 'after the work' }));
  }

  end(): void {
    for (const takeBack of this.#orders.splice(0)) takeBack();
  }

  #orderFault(): void {
    const on = `${this.#pickMethod()} ${root}`;
    const faults: readonly Fault[] = [
      { on, drop: 'before the work' },
      { on, drop: 'after the work' },
      { on, drop: 'after the work' },
      { on, malformed: true },
      { on, status: 412, times: this.random.whole(1, 3) },
      { on, status: 500 },
      { on, status: 504 },
      { on, status: 401 },
      { on, status: 404 },
      { on, status: 200, body: {} },
      { on, status: 200, body: '<title>Hotel</title>', headers: { 'content-type': 'application/json' } },
      { on: `PATCH ${root}`, status: 204 },
      { on: `GET ${root}`, status: 200, body: {} },
      { on: `GET ${root}`, status: 404 },
      { on: favorites, drop: 'before the work' },
      { on: favorites, drop: 'after the work' },
      { on: favorites, status: 200, body: {} },
      { on: `GET ${root}`, status: 500 },
      { on: `GET ${root}`, drop: 'before the work' },
    ];
    const fault = faults[this.random.whole(0, faults.length - 1)];
    if (fault) this.#orders.push(this.server.fail(fault));
  }

  /** The phone loses its network, or dies, while a slow server still works. */
  #orderLateWrite(): void {
    const mishap = this.random.chance(0.3) ? () => this.phone.kill() : () => this.phone.goOffline();
    this.#orders.push(this.line.holdBack(this.#pickMethod(), mishap));
  }

  #pickMethod(): string {
    return writes[this.random.whole(0, writes.length - 1)] ?? 'POST';
  }
}
