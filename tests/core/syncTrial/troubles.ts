import type { CrmServer, Fault } from 'crm-server';
import type { Random } from 'definition';
import { longestDelay, type TrialPhone } from './trialPhone.ts';

const writes = ['POST', 'PATCH', 'DELETE'] as const;
const root = '/crmRestApi/resources/*';

/** What goes wrong on a salesperson's day. */
export class Troubles {
  readonly #orders: (() => void)[] = [];

  constructor(
    private readonly server: CrmServer,
    private readonly phone: TrialPhone,
    private readonly random: Random,
  ) {}

  async next(): Promise<void> {
    if (this.random.chance(0.12)) {
      if (this.phone.isOnline) {
        this.phone.goOffline();
      } else {
        this.phone.goOnline();
        await this.phone.signIn();
      }
    }
    if (this.random.chance(0.35)) this.#orderFault();
    if (this.random.chance(0.05)) this.phone.kill(this.random.whole(1, 40));
  }

  end(): void {
    for (const takeBack of this.#orders.splice(0)) takeBack();
  }

  #orderFault(): void {
    const method = writes[this.random.whole(0, 2)] ?? 'POST';
    const troubles: readonly (() => Fault)[] = [
      () => ({ on: `${method} ${root}`, drop: 'before the work' }),
      () => ({ on: `${method} ${root}`, drop: 'after the work' }),
      () => ({ on: `${method} ${root}`, drop: 'after the work' }),
      () => ({ on: `${method} ${root}`, status: 412, times: this.random.whole(1, 3) }),
      () => ({ on: `${method} ${root}`, status: 500 }),
      () => ({ on: `${method} ${root}`, status: 401 }),
      () => ({ on: `GET ${root}`, status: 500 }),
      () => ({ on: `GET ${root}`, drop: 'before the work' }),
      () => this.#loseSlowAnswer(method),
    ];
    const trouble = troubles[this.random.whole(0, troubles.length - 1)];
    if (trouble) this.#orders.push(this.server.fail(trouble()));
  }

  /** The phone gives up, or dies, while the server still works. */
  #loseSlowAnswer(method: string): Fault {
    const isKilled = this.random.chance(0.3);
    const timer = setTimeout(() => (isKilled ? this.phone.kill() : this.phone.goOffline()), longestDelay / 2);
    this.#orders.push(() => clearTimeout(timer));
    return { on: `${method} ${root}`, delay: longestDelay };
  }
}
