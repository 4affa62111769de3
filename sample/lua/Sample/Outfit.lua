-- What the hero wears. The tab "Hero" changes it.
return {suit = "wanderer", weapon = "sword"}
