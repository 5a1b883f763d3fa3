/*
 * Two pages of one shape: each picks its address from the brand's links and gives DocumentPage the
 * words to go with it. The documents themselves are not held here, only a summary and a button
 * that opens the full text outside the application.
 */
import { Spell } from '../../../../window/spelling/spelling';
import { useSettings } from '../../state/settings';
import { LinkButton } from '../page/link-button';
import { Page, SettingsGroup } from '../page/page';

export function PrivacyPage() {
  const { privacy } = useSettings().brand.links;
  return (
    <DocumentPage
      id="privacy"
      title="Privacy Notice"
      summary="We are committed to protecting your privacy. Our privacy policy explains how we collect, use, and safeguard your personal information when you use our services."
      action="View Full Privacy Policy"
      link={privacy}
    />
  );
}

export function TermsPage() {
  const { terms } = useSettings().brand.links;
  return (
    <DocumentPage
      id="terms"
      title="Terms of Service"
      summary="By using this application, you agree to our terms of service. These terms govern your use of our software and related services."
      action="View Full Terms of Service"
      link={terms}
    />
  );
}

/** What it is about in two sentences, and the way to all of it. */
function DocumentPage({
  id,
  title,
  summary,
  action,
  link,
}: {
  readonly id: string;
  readonly title: string;
  readonly summary: string;
  /**
   * Goes to LinkButton unspelled, since that passes its words through Spell itself.
   */
  readonly action: string;
  /**
   * May be empty, if the brand has no such document: the summary still shows, and the button is
   * disabled.
   */
  readonly link: string;
}) {
  return (
    <Page id={id} title={title}>
      <SettingsGroup>
        <p className="qx-document">
          <Spell>{summary}</Spell>
        </p>
        <LinkButton variant="ghost" icon="arrow-up-right-from-square" link={link}>
          {action}
        </LinkButton>
      </SettingsGroup>
    </Page>
  );
}
