/*
 * Draws a pane's icon from an image data URL, and a globe for other keys, a missing key or an
 * image that fails to load.
 */
import { Globe } from 'lucide-react';
import { useState } from 'react';

/** The icon of the site that a pane shows. */
export function BrowserPaneIcon({ className, iconKey }: { className?: string; iconKey?: string }) {
  // Holds the key that failed rather than a flag, so a different icon is tried again without a
  // reset.
  const [broken, setBroken] = useState<string>();
  if (!iconKey?.startsWith('data:image/') || iconKey === broken) return <Globe className={className} />;
  return (
    <img src={iconKey} alt="" className={`size-3.5 rounded-xs ${className ?? ''}`} onError={() => setBroken(iconKey)} />
  );
}
