interface Icon {
  componentWillLoad(this: HTMLElement): unknown;
  render(this: HTMLElement): object;
}

/**
 * An icon stands beside words or in a button that has a name. Readers of the screen pass over it, unless it carries a
 * label of its own; one that answers a tap is a button to them, not the picture that it would call itself.
 */
export async function silenceIcons(): Promise<void> {
  const icon = (await customElements.whenDefined('ion-icon')).prototype as Icon;
  const { componentWillLoad, render } = icon;
  icon.componentWillLoad = function () {
    if (!this.hasAttribute('aria-label')) this.setAttribute('aria-hidden', 'true');
    return componentWillLoad.call(this);
  };
  icon.render = function () {
    const node = render.call(this);
    const attributes = (Object.values(node) as ({ role?: string } | null)[]).find((part) => part?.role);
    if (attributes && this.hasAttribute('tabindex')) attributes.role = 'button';
    return node;
  };
}
