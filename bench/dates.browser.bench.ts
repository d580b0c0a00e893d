import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { measure } from './harness.ts';

const hour = 3_600_000;
const moments = Array.from({ length: 10_000 }, (_, index) => new Date(Date.UTC(2025, 0) + index * hour).toISOString());
/** Local times without a time zone. */
const wallTimes = moments.map((moment) => moment.slice(0, 'yyyy-mm-ddThh:mm:ss'.length));
const short = { dateStyle: 'short', timeStyle: 'short' } as const;

// Baseline: one formatter of the platform for all values.
measure({
  name: 'inputs/format 10,000 moments',
  goal: 1.5,
  prepare: () => new IntlDateTimeConverter(short),
  work: (converter) => moments.map((moment) => converter.format(moment)),
  baseline: () => {
    const formatter = new Intl.DateTimeFormat('en', short);
    return moments.map((moment) => formatter.format(new Date(moment)));
  },
});

measure({
  name: 'inputs/format 10,000 local times in another time zone',
  goal: 1.5,
  prepare: () => new IntlDateTimeConverter({ ...short, timeZone: 'America/New_York' }),
  work: (converter) => wallTimes.map((wallTime) => converter.format(wallTime)),
  baseline: () => {
    const formatter = new Intl.DateTimeFormat('en', { ...short, timeZone: 'America/New_York' });
    return moments.map((moment) => formatter.format(new Date(moment)));
  },
});

measure({
  name: 'inputs/format 10,000 moments by a pattern',
  goal: 1.5,
  prepare: () => new IntlDateTimeConverter({ pattern: 'MMM d, yyyy, hh:mm a' }),
  work: (converter) => moments.map((moment) => converter.format(moment)),
  baseline: () => {
    const formatter = new Intl.DateTimeFormat('en', { dateStyle: 'medium', timeStyle: 'short' });
    return moments.map((moment) => formatter.format(new Date(moment)));
  },
});
