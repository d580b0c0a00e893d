// A module of its own, so that only a talk with the assistant loads the map.
export { botResourceEntityMapping } from 'definition';
