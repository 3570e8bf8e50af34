import { CircleCheck, Info, LoaderCircle, OctagonX, TriangleAlert, X } from 'lucide-react';
import type { CSSProperties } from 'react';
import { toast as showToast, Toaster as ToastHost } from 'sonner';
import type { ToasterProps } from 'sonner';

export { useSonner as useToasts } from 'sonner';

/** Whoever works on elsewhere sees it in time, and can read what went wrong. */
const PROBLEM_MS = 10_000;

export const toast: typeof showToast = Object.assign(
  (...shown: Parameters<typeof showToast>) => showToast(...shown),
  showToast,
  {
    error: (...[title, options]: Parameters<typeof showToast.error>) =>
      showToast.error(title, { duration: PROBLEM_MS, ...options }),
    warning: (...[title, options]: Parameters<typeof showToast.warning>) =>
      showToast.warning(title, { duration: PROBLEM_MS, ...options }),
  },
);

const icons: ToasterProps['icons'] = {
  success: <CircleCheck className="size-4 text-success" />,
  info: <Info className="size-4 text-info" />,
  warning: <TriangleAlert className="size-4 text-warning" />,
  error: <OctagonX className="size-4 text-destructive" />,
  loading: <LoaderCircle className="size-4 animate-spin text-muted-foreground" />,
  close: <X className="size-3" />,
};

/** The host reads its colours and the place of its close button from these; `toaster.css` does the rest. */
const hostStyle = {
  fontFamily: 'inherit',
  '--normal-bg': 'var(--popover)',
  '--normal-bg-hover': 'var(--popover)',
  '--normal-text': 'var(--popover-foreground)',
  '--normal-border': 'var(--border)',
  '--normal-border-hover': 'var(--border)',
  '--border-radius': 'var(--radius-lg)',
  // Its close button under the pointer.
  '--gray2': 'var(--popover)',
  '--toast-close-button-start': 'unset',
  '--toast-close-button-end': '0',
  '--toast-close-button-transform': 'translate(35%, -35%)',
} as CSSProperties;

/** One for each window. */
export function Toaster({ theme = 'system', style, toastOptions, ...props }: ToasterProps) {
  return (
    <ToastHost
      theme={theme}
      icons={icons}
      {...props}
      style={{ ...hostStyle, ...style }}
      toastOptions={{ ...toastOptions, classNames: { toast: 'cn-toast', ...toastOptions?.classNames } }}
    />
  );
}
