import type { Place } from './world/places.ts';

export interface Person {
  readonly firstName: string;
  readonly lastName: string;
  readonly job: string;
}

export interface Deal {
  readonly name: string;
  readonly revenue: number;
  readonly probability: number;
  readonly closesIn: number;
  /** Open unless given. */
  readonly outcome?: 'WON' | 'LOST';
}

/** A company as the demonstration tells of it. */
export interface Customer {
  readonly name: string;
  readonly industry: string;
  readonly staff: number;
  readonly street: string;
  readonly place: Place;
  readonly health: number;
  /** Days since somebody spoke with them. */
  readonly silence: number;
  readonly nextStep?: string;
  readonly credit: number;
  readonly isFavorite?: boolean;
  readonly isReadOnly?: boolean;
  /** The first one is the main contact. */
  readonly people: readonly [Person, ...Person[]];
  readonly deals: readonly Deal[];
}
