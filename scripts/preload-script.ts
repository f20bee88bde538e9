import { createHash } from 'node:crypto';
import { AppConstants } from '../src/app/core/constants/app.constants.ts';
import { UserConstants } from '../src/app/core/constants/user.constants.ts';

interface FirstPages {
  readonly client: readonly string[];
  readonly business: readonly string[];
}

/**
 * Creates a script that loads the first page of signed-in users while the app itself is still loading. The app only
 * requests that page after it has started, which takes a slow phone a second. The script needs a file of its own, as the
 * security policy forbids scripts within the start page.
 */
export function preloadScript({ client, business }: FirstPages): { name: string; code: string } {
  const code = `try {
  const isClient = localStorage.getItem('${AppConstants.MODULE_KEY}') === '${UserConstants.CLIENT_MODULE}';
  const files = isClient ? ${JSON.stringify(client)} : ${JSON.stringify(business)};
  if (localStorage.getItem('${AppConstants.TOKEN_KEY}'))
    for (const href of files)
      document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));
} catch {
  // The storage is blocked. The app loads its first page later.
}
`;
  // Browsers keep files with a digest in their name.
  const digest = createHash('sha256').update(code).digest('base64url').slice(0, 8);
  return { name: `preload-${digest}.js`, code };
}
