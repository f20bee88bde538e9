/** Somewhere in it stands a web address, however it was copied. */
const WEB_ADDRESS = /(?:https?:\/\/.)?(?:www\.)?[-\w@:%.+~#=]{2,256}\.[a-z]{2,6}\b[-\w@:%+.~#?&/=]*/;
const SERVICES: readonly {
  readonly mark: string;
  readonly id: RegExp;
  readonly player: (id: string) => string;
}[] = [
  {
    mark: 'vimeo',
    id: /https?:\/\/(?:www\.)?(?:player\.)?vimeo\.com\/(?:video\/)?(\d+)(?:[/?#]|$)/,
    player: (id) => `https://player.vimeo.com/video/${id}?byline=0&portrait=0&title=0&loop=1`,
  },
  {
    mark: 'brighteon',
    id: /https?:\/\/(?:www\.)?brighteon\.com\/(?:embed\/)?(.+)$/,
    player: (id) => `https://www.brighteon.com/embed/${id}`,
  },
  {
    mark: '',
    // What follows the last of the marks by which YouTube names its videos.
    id: /^.*(?:youtu\.be\/|vi?\/|u\/\w\/|embed\/|shorts\/|[?&]vi?=)([^#&?]+)/,
    player: (id) => `https://www.youtube.com/embed/${id}?playlist=${id}&loop=1&rel=0`,
  },
];

export const isVideoAddress = (text: unknown): boolean => WEB_ADDRESS.test(String(text ?? ''));

/** The player of a video, for a frame in the page: always one of three hosts with the video's id. Null for all others. */
export function playerAddress(address: string | null | undefined): string | null {
  const text = (address ?? '').trim();
  const service = SERVICES.find(({ mark }) => text.includes(mark));
  const [, id] = service?.id.exec(text) ?? [];
  return service && id ? service.player(encodeURIComponent(id)) : null;
}

interface Watched {
  readonly name?: string;
  readonly video_link?: string | null;
  readonly qz_video_url?: string | null;
  readonly details?: { readonly custom_exercise_video_url?: string | null };
}

/** Where an exercise can be watched: at the business's own link, else among the videos that its name finds. */
export function watchAddress({ name = '', video_link, qz_video_url, details }: Watched): string {
  const own = video_link || details?.custom_exercise_video_url || qz_video_url;
  if (!own) return `https://www.youtube.com/results?search_query=${encodeURIComponent(name)}`;
  return /^https?:\/\//i.test(own) ? own : `https://${own}`;
}
