/** Matches a text that contains a web address. */
const WEB_ADDRESS = /(?:https?:\/\/.)?(?:www\.)?[-\w@:%.+~#=]{2,256}\.[a-z]{2,6}\b[-\w@:%+.~#?&/=]*/;
const SERVICES: readonly {
  readonly mark: string;
  readonly id: RegExp;
  readonly player: (id: string, key?: string) => string;
}[] = [
  {
    mark: 'vimeo',
    // Unlisted videos only play with the key that follows their id.
    id: /https?:\/\/(?:www\.)?(?:player\.)?vimeo\.com\/(?:video\/)?(\d+)(?:(?:\/|\?h=)([\da-f]{6,}))?(?:[/?#&]|$)/,
    player: (id, key) =>
      `https://player.vimeo.com/video/${id}?${key ? `h=${key}&` : ''}byline=0&portrait=0&title=0&loop=1`,
  },
  {
    mark: 'brighteon',
    id: /https?:\/\/(?:www\.)?brighteon\.com\/(?:embed\/)?(.+)$/,
    player: (id) => `https://www.brighteon.com/embed/${id}`,
  },
  {
    mark: '',
    // The video id follows the last of these markers in YouTube links.
    id: /^.*(?:youtu\.be\/|vi?\/|u\/\w\/|embed\/|shorts\/|[?&]vi?=)([^#&?]+)/,
    player: (id) => `https://www.youtube.com/embed/${id}?playlist=${id}&loop=1&rel=0`,
  },
];

export const isVideoAddress = (text: unknown): boolean => WEB_ADDRESS.test(String(text ?? ''));

/** The address of an embedded player, always on one of three known hosts. Null for other addresses. */
export function playerAddress(address: string | null | undefined): string | null {
  const text = (address ?? '').trim();
  const service = SERVICES.find(({ mark }) => text.includes(mark));
  const [, id, key] = service?.id.exec(text) ?? [];
  return service && id ? service.player(encodeURIComponent(id), key) : null;
}

interface Watched {
  readonly name?: string;
  readonly video_link?: string | null;
  readonly qz_video_url?: string | null;
  readonly details?: { readonly custom_exercise_video_url?: string | null };
}

/** The address of the business's own video, or of a YouTube search for the exercise's name. */
export function watchAddress({ name = '', video_link, qz_video_url, details }: Watched): string {
  const own = video_link || details?.custom_exercise_video_url || qz_video_url;
  if (!own) return `https://www.youtube.com/results?search_query=${encodeURIComponent(name)}`;
  return /^https?:\/\//i.test(own) ? own : `https://${own}`;
}
