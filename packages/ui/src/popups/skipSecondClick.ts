/** Of a double click the second one was meant for what the first one was on, and not for what has come in its place. */
export function skipSecondClick(place: HTMLElement | Window): () => void {
  const first = new AbortController();
  const onClick = (event: Event) => {
    if ((event as MouseEvent).detail < 2) return first.abort();
    event.preventDefault();
    event.stopPropagation();
  };
  for (const type of ['mousedown', 'click', 'dblclick']) {
    place.addEventListener(type, onClick, { capture: true, signal: first.signal });
  }
  return () => first.abort();
}
