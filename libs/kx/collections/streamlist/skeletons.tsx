/** Number of skeletons that announce more rows. */
const count = 3;

export function Skeletons() {
  return Array.from({ length: count }, (_none, index) => (
    <div key={index} class="kx-stream-list-skeleton" role="presentation" />
  ));
}
