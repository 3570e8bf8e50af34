export interface WindowDescription {
  id: string;
  role: 'main' | 'secondary';
  /** The window view that a secondary window shows. */
  view?: string;
  params?: Record<string, string>;
}

/** What a window's page learns about itself, one argument for each thing. */
export function windowArguments({ id, role, view, params = {} }: WindowDescription): string[] {
  return [
    `--vorn-window-id=${id}`,
    `--vorn-window-role=${role}`,
    ...(view ? [`--vorn-window-view=${view}`] : []),
    `--vorn-window-params=${encodeURIComponent(JSON.stringify(params))}`,
  ];
}
