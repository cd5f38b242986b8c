/*
 * Registers the Mustache text of one version's page in the change log. The record gives numbers,
 * from which the `vimo-lang` paths of the changes are put together.
 */
import '../../styles/changelog.scss'
import { addTemplates } from '../templates'

/**
 * `previous` is both the condition and the text of its link: with '3.0' the section opens, the
 * string has no fields of its own, and the lookup goes on to the record around it. Without a value
 * the link is left out.
 */
const changelog = (): string => /* html */ `
<div class="changelog">
  <div class="changelogNav clearfix">
    {{#previous}}<a class="btn btn-default left" href="#!/changelog/{{previous}}"><i class="fa fa-chevron-left" aria-hidden="true"></i> {{previous}}</a>{{/previous}}
    {{#next}}<a class="btn btn-default right" href="#!/changelog/{{next}}">{{next}} <i class="fa fa-chevron-right" aria-hidden="true"></i></a>{{/next}}
  </div>
  <h2><span vimo-lang="system.changelog.title"></span> - Version {{version}} {{#current}}<small>(<span vimo-lang="system.changelog.current"></span>)</small>{{/current}}</h2>
  {{#changes}}
    <section>
      <h3 vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.name"></h3>
      {{#notes}}<blockquote vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.notes"></blockquote>{{/notes}}
      {{#items}}<p><span class="label label-{{label}}">{{type}}</span> - <span vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.items.{{itemrow}}.text"></span></p>{{/items}}
    </section>
  {{/changes}}
</div>`

addTemplates('changelog', changelog)

declare module '../templates' {
  interface TemplateTree {
    changelog(): string
  }
}
