import type { Place } from './world/places.ts';

export interface Person {
  readonly firstName: string;
  readonly lastName: string;
  readonly job: string;
}

export interface Deal {
  readonly name: string;
  readonly revenue: number;
  /** Default: EUR. */
  readonly currency?: 'GBP' | 'USD';
  readonly probability: number;
  /** Days until the deal closes. Negative if it is already closed. */
  readonly closesIn: number;
  /** Undefined for open deals. */
  readonly outcome?: 'WON' | 'LOST';
}

/** Customer in the demo data. */
export interface Customer {
  readonly name: string;
  readonly industry: string;
  readonly staff: number;
  readonly street: string;
  readonly place: Place;
  /** From 0 to 100. */
  readonly health: number;
  /** Days since the last contact. */
  readonly daysSinceContact: number;
  readonly nextStep?: string;
  readonly credit: number;
  readonly isFavorite?: boolean;
  readonly isReadOnly?: boolean;
  /** The first person is the primary contact. */
  readonly people: readonly [Person, ...Person[]];
  readonly deals: readonly Deal[];
}
