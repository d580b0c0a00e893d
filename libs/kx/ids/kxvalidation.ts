import '../locale/legacy/dateTime.ts';
import '../locale/legacy/number.ts';
