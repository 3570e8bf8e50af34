import { toast } from '@vorn/ui';

/** Says what did not work. The reason is the error's own, when it has one. */
export function showFailure(title: string, fallback: string): (error: unknown) => void {
  return (error) => {
    const reason = error instanceof Error ? error.message : '';
    toast.error(title, { description: reason || fallback });
  };
}
