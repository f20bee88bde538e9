interface Icon {
  componentWillLoad(this: HTMLElement): unknown;
}

/**
 * An icon stands beside words or in a button that has a name. Readers of the screen pass over it, unless it carries a
 * label of its own.
 */
export async function silenceIcons(): Promise<void> {
  const icon = (await customElements.whenDefined('ion-icon')).prototype as Icon;
  const { componentWillLoad } = icon;
  icon.componentWillLoad = function () {
    if (!this.hasAttribute('aria-label')) this.setAttribute('aria-hidden', 'true');
    return componentWillLoad.call(this);
  };
}
