/** Shows one line below the terminal, with a button where something can be done, or takes it away. */
export function showNotice(text = '', restart?: () => void): void {
  const notice = document.querySelector<HTMLElement>('#notice')!;
  const button = document.querySelector<HTMLButtonElement>('#notice-restart')!;
  document.querySelector('#notice-text')!.textContent = text;
  notice.hidden = text === '';
  button.hidden = restart === undefined;
  button.onclick = restart ?? null;
}
