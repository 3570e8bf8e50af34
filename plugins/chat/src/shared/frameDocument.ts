import { FRAME_HTML_MESSAGE, FRAME_READY_MESSAGE } from '../contracts';

const READY_INTERVAL_MS = 100;
const READY_ATTEMPTS = 50;

/** Runs in the frame: it asks the window for the page, and gives way to it. */
const script = `
for (const name of Object.getOwnPropertyNames(window)) if (/^(?:webkit)?RTC/.test(name)) delete window[name];
// What a page brings into view, the browser brings into the chat's view, too. That is for those who have just clicked in it.
const { scrollIntoView } = Element.prototype;
Element.prototype.scrollIntoView = function (options) {
  const place = typeof options === 'object' ? options : { block: options === false ? 'end' : 'start' };
  scrollIntoView.call(this, navigator.userActivation.isActive ? place : { ...place, container: 'nearest' });
};
Element.prototype.scrollIntoViewIfNeeded = function () {
  this.scrollIntoView({ block: 'nearest' });
};
let attempts = 0;
const announce = () => parent.postMessage({ type: '${FRAME_READY_MESSAGE}' }, '*');
const timer = setInterval(() => {
  announce();
  if (++attempts === ${READY_ATTEMPTS}) clearInterval(timer);
}, ${READY_INTERVAL_MS});
addEventListener('message', function take({ source, data }) {
  if (source !== parent || data?.type !== '${FRAME_HTML_MESSAGE}' || typeof data.html !== 'string') return;
  clearInterval(timer);
  removeEventListener('message', take);
  document.open();
  document.write(data.html);
  document.close();
});
announce();
`;

/** The document of a frame that is to show a page of unknown origin. Until then it is as see-through as the page. */
export const frameDocument = (title: string): string =>
  `<!doctype html><meta charset="utf-8"><meta name="color-scheme" content="light dark"><title>${title}</title><body><script>{${script}}</script>`;
